import { useEffect } from 'react';
import { Generation } from '../../../common/concurrency/generation.ts';
import { parseJson } from '../../../common/loose-values.ts';
import { onAccountChange, Store, useStore } from '../../store.ts';

/** Which lines of a document are new since the user last saw it. What they have seen is kept beyond the end of the application. */

/** A line that Zelu may have added. */
export interface CalloutLine {
  readonly id: string;
  readonly text: string;
}

/** The texts of the new lines. */
type NewLines = readonly string[];
const NONE: NewLines = [];

/** Tells lines apart without keeping what they say. */
async function fingerprint({ text }: CalloutLine): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return btoa(String.fromCharCode(...new Uint8Array(digest, 0, 12)));
}

class DocumentLines extends Store<NewLines> {
  readonly #storageKey: string;
  readonly #generation = new Generation();
  /** The fingerprints that are new to the user since the page was opened. */
  #called = new Set<string>();

  constructor(storageKey: string) {
    super(NONE);
    this.#storageKey = storageKey;
  }

  /** The page shows these lines. */
  async show(lines: readonly CalloutLine[]): Promise<void> {
    const isCurrent = this.#generation.next();
    const prints = await Promise.all(lines.map(fingerprint));
    if (!isCurrent()) return;
    const seen = this.#read() ?? new Set(prints);
    for (const print of prints) if (!seen.has(print)) this.#called.add(print);
    this.#remember(prints);
    const news = lines.filter((_, index) => this.#called.has(prints[index] as string)).map(({ text }) => text);
    this.set(news.length > 0 ? news : NONE);
  }

  /** The user has written these lines, or chosen them. */
  async absorb(lines: readonly CalloutLine[]): Promise<void> {
    this.leave();
    const isCurrent = this.#generation.next();
    const prints = await Promise.all(lines.map(fingerprint));
    if (isCurrent()) this.#remember(prints);
  }

  /** Whatever comes later is new: the document is there, though its page may never have been opened. */
  async begin(lines: readonly CalloutLine[]): Promise<void> {
    if (!this.#read()) await this.absorb(lines);
  }

  /** The user has seen enough of what is new. */
  leave(): void {
    this.#generation.next();
    this.#called = new Set();
    this.set(NONE);
  }

  #read(): Set<unknown> | undefined {
    try {
      const stored = parseJson(localStorage.getItem(this.#storageKey) ?? '');
      return Array.isArray(stored) ? new Set(stored) : undefined;
    } catch {
      return undefined;
    }
  }

  #remember(prints: readonly string[]): void {
    try {
      localStorage.setItem(this.#storageKey, JSON.stringify(prints));
    } catch {
      // There is no room. Then some lines are called new once more.
    }
  }
}

const documents = new Map<string, DocumentLines>();
onAccountChange(() => documents.clear());

/** The lines of one document, the same for every page that shows it. */
export function documentLines(storageKey: string): DocumentLines {
  const lines = documents.get(storageKey) ?? new DocumentLines(storageKey);
  documents.set(storageKey, lines);
  return lines;
}

const nothingShown = new Store(NONE);

/** For the page of the document. Without a key or lines, nothing is new. */
export function useCalloutLines(storageKey: string | undefined, lines: readonly CalloutLine[] | undefined): NewLines {
  const document = storageKey === undefined ? undefined : documentLines(storageKey);
  const content = lines && JSON.stringify(lines);
  useEffect(() => {
    if (content !== undefined) void document?.show(parseJson(content) as CalloutLine[]);
  }, [document, content]);
  useEffect(() => () => document?.leave(), [document]);
  return useStore(document ?? nothingShown);
}

export function forgetCalloutLines(storageKey: string): void {
  documents.delete(storageKey);
  localStorage.removeItem(storageKey);
}
