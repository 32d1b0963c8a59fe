// Decides whether a rule fires: "isWord; !checkCounter level.moves >= 10;"
grammar preconditions;

ruleDef : statement+ EOF ;
statement : negation? command ';' ;
negation : NEGATION ;
command : method parameter* | counterCheck ;
reference : WORD | KEYWORD ;
method
    : 'isTile' | 'isGameState' | 'isAction' | 'isWord' | 'isValid' | 'alreadySpelled' | 'isAdjacentLastSelected'
    | 'isLinearSelected' | 'isHintAvailable' | 'isTileCharacter' | 'isPowerupAvailable' | 'isTileGroup'
    ;
counterCheck : countercommand word operator (number | word) ;
countercommand : 'checkCounter' ;
word : WORD ;
operator : OPERATOR ;
number : NUMBER ;
parameter : literal | reference ;
literal : NUMBER | STRING ;

fragment DIGIT : [0-9] ;
NUMBER : '-'? DIGIT+ ;
fragment LOWERCASE : [a-z] ;
fragment UPPERCASE : [A-Z] ;
fragment SPECIAL : ('$' | '-')+ ;
STRING : '\'' (UPPERCASE | LOWERCASE | WHITESPACE | '_' | SPECIAL | NUMBER)+ '\'' ;
WORD : (UPPERCASE | LOWERCASE | '.' | '_')+ ;
WHITESPACE : [ \t] -> skip ;
NEGATION : '!' ;
KEYWORD : 'this' | 'selected' ;
OPERATOR : '==' | '!=' | '<' | '>' | '<>' | '<=' | '>=' ;
