/** What an editor tells whoever shows it, and what it can be asked for. */

/** What has become of the text since it was opened. */
export interface EditorProgress {
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  /** It doesn't read as at the beginning. */
  readonly isChanged: boolean;
}

export interface EditedText {
  /** What nobody has touched is written as it was. */
  readonly markdown: string;
  /** It is the text of the beginning. */
  readonly pristine: boolean;
}

/** What has become of a text's outermost blocks, in a form that can be stored. */
export interface BlockChange {
  /** How many blocks are the same before and after it. */
  readonly start: number;
  readonly end: number;
  readonly blocks: readonly unknown[];
}

/** An editor with its text, its caret and its undo steps. All of it lives on while the element is out of the page. */
export interface TextEditing {
  readonly element: HTMLElement;
  readonly undo: () => void;
  readonly redo: () => void;
  /** Shows the caret, too. */
  readonly focus: () => void;
  readonly setReadOnly: (readOnly: boolean) => void;
  readonly destroy: () => void;
}

export interface MarkdownEditing extends TextEditing {
  /** Puts the caret into a block of the text, if nobody has moved it yet. */
  readonly beginAt: (block: Element) => void;
  /** The text with the last letter typed. Writing a long one out takes time: ask for it when it is needed, not while somebody types. */
  readonly read: () => EditedText;
  /** Takes no time, however long the text is. Answers nothing where all is as at the beginning. */
  readonly readChange: () => BlockChange | undefined;
  /** Makes the text of the beginning what it was when the change was read. */
  readonly applyChange: (change: BlockChange) => void;
  /** The text of the beginning, as the editor writes what is new. */
  readonly readOwnForm: () => string;
  /** Makes one of the text's outermost blocks a heading of the second level or a paragraph. */
  readonly setBlockFormat: (format: 'heading' | 'paragraph', blockIndex: number) => void;
  /** Puts the caret at the end of what stands under a heading, and shows both. Answers false where there is no such heading. */
  readonly placeCaretInSection: (title: string) => boolean;
  /** Gives one of the outermost blocks these attributes until another call. */
  readonly markBlock: (blockIndex: number | undefined, attributes?: Readonly<Record<string, string>>) => void;
}
