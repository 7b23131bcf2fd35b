import type { MarkedExtension, Token, Tokens } from 'marked';

/** In the first line `[^name]: `, then lines up to a blank one, and whatever is indented after that. */
const NOTE =
  /^ {0,3}\[\^([^\]\s]+)\]:([^\n]*(?:\n(?! {0,3}\[\^[^\]\s]+\]:)[^\n]*\S[^\n]*)*(?:(?:\n[^\S\n]*)+\n(?: {4}|\t)[^\n]*\S[^\n]*(?:\n[^\n]*\S[^\n]*)*)*)(?:\n|$)/;

const nameOf = (text: string) => text.toLowerCase();

/** Notes such as `[^1]`, which `marked` doesn't know: numbers in the text, and what they stand for at its end. */
export function footnotes(): MarkedExtension {
  const notes = new Map<string, readonly Token[]>();
  /** The names, in the order in which the text needs them. */
  const named = new Set<string>();
  return {
    hooks: {
      preprocess(markdown) {
        notes.clear();
        named.clear();
        return markdown;
      },
      processAllTokens: (tokens) => [...tokens, { type: 'footnotes', raw: '' }],
    },
    extensions: [
      {
        name: 'footnote',
        level: 'block',
        // It is asked for each paragraph, which a note can end.
        start: (text) => /\n {0,3}\[\^[^\]\s]+\]:/.exec(text.slice(0, text.indexOf('\n\n')))?.index,
        tokenizer(text) {
          const [raw, name, content] = NOTE.exec(text) ?? [];
          if (raw === undefined || name === undefined || content === undefined) return undefined;
          const tokens = this.lexer.blockTokens(content.trim().replace(/^(?: {4}|\t)/gm, ''), []);
          if (!notes.has(nameOf(name))) notes.set(nameOf(name), tokens);
          return { type: 'footnote', raw, tokens };
        },
        renderer: () => '',
      },
      {
        name: 'footnoteReference',
        level: 'inline',
        // It is asked at each sign that could begin something.
        start: (text) => (notes.size > 0 ? text.indexOf('[^') : undefined),
        tokenizer(text) {
          const [raw, name = ''] = /^\[\^([^\]\s]+)\]/.exec(text) ?? [];
          return raw !== undefined && notes.has(nameOf(name)) ? { type: 'footnoteReference', raw, note: nameOf(name) } : undefined;
        },
        renderer: ({ note }) => `<sup>${[...named.add(note)].indexOf(note) + 1}</sup>`,
      },
      {
        name: 'footnotes',
        renderer() {
          const items: string[] = [];
          // A note can name others, which then follow.
          for (const name of named) {
            const tokens = notes.get(name) ?? [];
            const [only] = tokens;
            const isLine = tokens.length === 1 && only?.type === 'paragraph';
            items.push(`<li>${isLine ? this.parser.parseInline((only as Tokens.Paragraph).tokens) : this.parser.parse([...tokens])}</li>`);
          }
          return items.length > 0 ? `<hr><ol>${items.join('')}</ol>` : '';
        },
      },
    ],
  };
}
