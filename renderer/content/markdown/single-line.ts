/** What is taken from the text, and what stays of it, in this order. */
const STEPS: readonly (readonly [RegExp, string])[] = [
  // Fences go, and the code in them stays.
  [/```(?:[^`\n]*\n)?([\s\S]*?)```/g, '$1'],
  [/!\[[^[\]]*\]\([^)]{0,2000}\)/g, ''],
  [/\[([^[\]]*)\]\([^)]{0,2000}\)/g, '$1'],
  [/\[([^[\]]*)\]\[[^[\]]*\]/g, '$1'],
  // Of a table, the words of its cells stay.
  [/^(?=.+\|)[ \t:|-]+$/gm, ''],
  [/\|/g, ' '],
  [/^[ \t]*([-*_])(?:[ \t]*\1){2,}[ \t]*$/gm, ''],
  [/^[ \t]{0,3}#{1,6}[ \t]+/gm, ''],
  [/^[ \t]*>[ \t]?/gm, ''],
  [/^[ \t]*[-*+][ \t]+\[[ xX]\][ \t]+/gm, ''],
  [/^[ \t]*[-*+][ \t]+/gm, ''],
  [/^[ \t]*\d+[.)][ \t]+/gm, ''],
  [/\*\*(.+?)\*\*/g, '$1'],
  // Within a word, an underscore is a letter like any other.
  [/(?<![\p{L}\p{N}_])__(.+?)__(?![\p{L}\p{N}_])/gu, '$1'],
  [/\*(.+?)\*/g, '$1'],
  [/(?<![\p{L}\p{N}])_(.+?)_(?![\p{L}\p{N}])/gu, '$1'],
  [/~~(.+?)~~/g, '$1'],
  [/`([^`]+)`/g, '$1'],
  [/<[a-z/!][^>\n]{0,2000}>/gi, ''],
  [/\s+/g, ' '],
];

/** The words of a Markdown text in one line. */
export const markdownToSingleLine = (source = ''): string =>
  STEPS.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), source).trim();
