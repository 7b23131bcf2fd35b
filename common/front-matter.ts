/** Facts about a document that stand before its text, such as "author: Ann". A first line without a name is only a rule. */
const FRONT_MATTER = /^---[ \t]*\r?\n(?=[\p{L}_"'][^\r\n]*:)(?:.*\r?\n)*?---[ \t]*(?:\r?\n|$)(?:[ \t]*\r?\n)*/u;

export const frontMatterOf = (markdown: string): string => FRONT_MATTER.exec(markdown)?.[0] ?? '';
