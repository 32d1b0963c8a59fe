// Binds names to values: "x = tileX this; n = getCounter level.moves;"
grammar definitions;

ruleDef : definition* EOF ;
definition : WORD '=' statement ';' ;
statement : reference | literal | command ;
literal : NUMBER | STRING ;
command : method parameter* | countercommand ;
countercommand : countermethod word ;
word : WORD ;
countermethod : 'getCounter' ;
reference : WORD | KEYWORD ;
method
    : 'above' | 'below' | 'left' | 'right' | 'findTile' | 'lastConsecutiveTile' | 'tileY' | 'tileX' | 'tileXY'
    | 'joinList' | 'getEtid' | 'tileCharacter' | 'tileScore' | 'tileSetting' | 'firstTileOfGroup' | 'combineStrings'
    ;
parameter : literal | reference ;

fragment DIGIT : [0-9] ;
NUMBER : '-'? DIGIT+ ;
fragment LOWERCASE : [a-z] ;
fragment UPPERCASE : [A-Z] ;
fragment SPECIAL : ('$' | '-')+ ;
STRING : '\'' (UPPERCASE | LOWERCASE | WHITESPACE | '_' | SPECIAL | NUMBER)+ '\'' ;
WORD : (UPPERCASE | LOWERCASE | '.' | '_')+ ;
WHITESPACE : [ \t] -> skip ;
KEYWORD : 'this' | 'selected' ;
