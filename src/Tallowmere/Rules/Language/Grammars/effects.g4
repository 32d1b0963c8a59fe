// Changes something: "score selected; setCounter level.won 1; # 3 'refill';"
grammar effects;

ruleDef : statement+ EOF ;
statement : (deferedrule | command) ';' ;
command : method | counter ;
method : methodname parameter* ;
methodname
    : 'remove' | 'toggleSelect' | 'visualize' | 'validate' | 'invalidate' | 'score' | 'log' | 'gameOver' | 'showHint'
    | 'swapTiles' | 'scorePowerup' | 'letterBagPowerup' | 'trackCount' | 'collectWord'
    ;
counter : countercommand countername counterparameter ;
countercommand : 'incrementCounter' | 'setCounter' ;
word : WORD ;
number : NUMBER ;
string : STRING ;
countername : reference | string ;
counterparameter : number | reference ;
parameter : literal | reference ;
literal : NUMBER | STRING ;
reference : WORD | KEYWORD ;
deferedrule : DEFER number rulename ;
rulename : STRING ;

fragment DIGIT : [0-9] ;
NUMBER : '-'? DIGIT+ ;
fragment LOWERCASE : [a-z] ;
fragment UPPERCASE : [A-Z] ;
fragment SPECIAL : ('$' | '-')+ ;
STRING : '\'' (UPPERCASE | LOWERCASE | WHITESPACE | '_' | SPECIAL | NUMBER | '.')+ '\'' ;
WORD : (UPPERCASE | LOWERCASE | '.' | '_')+ ;
WHITESPACE : [ \t] -> skip ;
KEYWORD : 'this' | 'selected' ;
OPERATOR : '==' | '!=' | '<' | '>' | '<>' | '<=' | '>=' ;
DEFER : '#' ;
