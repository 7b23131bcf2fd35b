/** What an editor tells whoever shows it, and what it can be asked for. */

export interface HistoryDepth {
  readonly canUndo: boolean;
  readonly canRedo: boolean;
}

export interface MarkdownChange {
  readonly markdown: string;
  /** The text reads as it did at the beginning, however differently the editor may write it. */
  readonly pristine: boolean;
}

export interface EditorHandle {
  readonly undo: () => void;
  readonly redo: () => void;
  readonly focus: () => void;
  /** Reports the text as it is now. Other reports come a moment after what was typed. */
  readonly flush: () => void;
  /** Makes one of the text's outermost blocks, or those of the selection, a heading of the second level or a paragraph. */
  readonly setBlockFormat: (format: 'heading' | 'paragraph', blockIndex?: number) => void;
}

/** An editor with its text, its caret and its undo steps. All of it lives on while the element is out of the page. */
export interface MarkdownEditing extends EditorHandle {
  readonly element: HTMLElement;
  /** Gives one of the outermost blocks these attributes until another call. */
  readonly markBlock: (blockIndex: number | undefined, attributes?: Readonly<Record<string, string>>) => void;
  readonly setReadOnly: (readOnly: boolean) => void;
  readonly destroy: () => void;
}

export interface MarkdownEditingOptions {
  readonly defaultValue: string;
  readonly onChange: (change: MarkdownChange) => void;
  readonly onHistoryChange: (depth: HistoryDepth) => void;
}
