import type { AssignMatch } from './speaker-targets.ts';

export interface AssignPersonPanelProps {
  readonly open: boolean;
  /** Keeps the panel as it is while its owner works. */
  readonly busy?: boolean;
  readonly onClose: () => void;
  readonly onSearch: (query: string, signal: AbortSignal) => Promise<readonly AssignMatch[]>;
  /** Settles when the choice is dealt with. */
  readonly onSelect: (match: AssignMatch) => Promise<void> | void;
  readonly selectedId?: string;
  readonly selectedLabelId?: string;
  readonly selectedName?: string;
  readonly suggestedName?: string;
  readonly onUnassign?: () => Promise<void>;
}
