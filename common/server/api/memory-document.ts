/**
 * The documents of memory as the agent server answers them: what Zelu knows about the user, in lines that the user can
 * change. Times are in seconds.
 */

export interface MemoryDocumentSection {
  /** Stays the same when the user renames the section. */
  readonly key: string;
  readonly title: string;
  readonly empty_hint: string;
}

/** A fact: one line of the document. */
export interface MemoryDocumentEntry {
  readonly profile_id: string;
  /** As it is read, without marks of Markdown. */
  readonly text: string;
  /** 0 for what has none. */
  readonly date: number;
  /** It follows the account's settings, and can't be changed here. */
  readonly managed: boolean;
  /** The key of its section. */
  readonly section: string;
  /** "handwritten" for what the user has written here; else "chat", "onboarding", "settings" or "import". */
  readonly source: string;
  /** What the source is called: "Chat", or the name of the tool that it was taken over from. */
  readonly source_label: string;
  /** Something that Zelu has found since, and that contradicts what the user wrote. */
  readonly conflict?: { readonly profile_id: string; readonly text: string; readonly source_label: string };
}

export interface MemoryDocumentHead {
  readonly name: string | null;
  /** Short parts, separated by " · ". */
  readonly identity: string;
  /** The portrait: "stale" until it was written anew after a change. */
  readonly summary: {
    readonly state: 'ready' | 'stale' | 'none';
    readonly text: string | null;
    /** Phrases of the text. */
    readonly highlights: readonly string[];
  };
}

export interface MemoryDocumentAnswer {
  /** Changes with the lines, and with nothing else. */
  readonly rev: string;
  readonly updated_at: number;
  /** "# " and the name, "## " before each section's title, "- " before each fact. */
  readonly markdown: string;
  readonly sections: readonly MemoryDocumentSection[];
  readonly entries: readonly MemoryDocumentEntry[];
  readonly head: MemoryDocumentHead;
}

export const ABOUT_YOU_PATH = '/agent/memory-about-you-md';

/** Answers the document as it is then. One that has changed since `rev` refuses with `ERROR_STALE_REVISION`. */
export const ABOUT_YOU_EDIT_PATH = '/agent/memory-about-you-md-edit';

export type MemoryDocumentEdit = { readonly rev: string; readonly client_context?: unknown } & (
  | { readonly action: 'replace'; readonly text: string }
  /** Takes what was found in place of the user's line, or keeps that line. `profile_id` is that of the conflict. */
  | { readonly action: 'resolve'; readonly profile_id: string; readonly accept: boolean }
);

export interface MemoryDocumentChanged extends MemoryDocumentAnswer {
  /** How many changed lines were left as they were, since they follow the settings. */
  readonly changes: { readonly ignored: number };
}
