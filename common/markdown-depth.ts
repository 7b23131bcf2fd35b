/**
 * More quotes and lists inside each other than anybody writes. The time that parsers need grows with the square of them, or
 * faster: a few thousand signs keep them busy for minutes. A rule of many dashes is none of these.
 */
const TOO_DEEP = /^(?![ \t]*([-*])(?:[ \t]*\1)*[ \t]*$)(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){30}/m;

export const isTooDeep = (markdown: string): boolean => TOO_DEEP.test(markdown);
