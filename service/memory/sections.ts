import { type ServiceText, say, sayInAll } from '../i18n/texts.ts';
import { fold } from '../language/stem.ts';
import { headingOf } from './document-text.ts';
import type { DocumentLine } from './documents.ts';

export const lettersOf = (text: string): string => fold(text).replace(/[^\p{L}\p{N}]+/gu, '');

/** The sections that a document has from the beginning. Their titles keep the language in which they were written. */
export class Sections<Key extends string> {
  readonly #titles: ReadonlyMap<string, ServiceText>;

  constructor(titles: Readonly<Record<Key, ServiceText>>) {
    this.#titles = new Map(Object.entries<ServiceText>(titles));
  }

  /** The document as long as nobody has written in it. */
  all(): readonly DocumentLine[] {
    return [...this.#titles].map(([key, title]) => headingOf(key, say(title)));
  }

  /** The heading of a section, which may have gone since. */
  of(key: Key, lines: readonly DocumentLine[]): DocumentLine {
    return lines.find((line) => line.key === key) ?? headingOf(key, say(this.#titles.get(key) as ServiceText));
  }

  /** Which of them is called so, in any language. */
  called(title: string): Key | undefined {
    const letters = lettersOf(title);
    return [...this.#titles].find(([, text]) => [...sayInAll(text)].some((each) => lettersOf(each) === letters))?.[0] as Key | undefined;
  }

  /** Whoever types the title of a section that had gone means that section. */
  withTyped(lines: readonly DocumentLine[]): readonly DocumentLine[] {
    const there = new Set(lines.map(({ key }) => key));
    return lines.map((line) => {
      const key = line.is_heading && line.id === 0 && line.key === '' ? this.called(line.text) : undefined;
      if (!key || there.has(key)) return line;
      there.add(key);
      return { ...line, key };
    });
  }
}
