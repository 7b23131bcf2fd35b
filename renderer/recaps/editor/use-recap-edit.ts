import { useKeptEdit } from '../../files/editing/kept-edit.ts';
import { useLatest } from '../../use-latest.ts';
import { type RecapEditSnapshot, type RecapEditState, recapEditing } from './recap-editing.ts';

interface RecapEditOptions {
  readonly listeningChatId: number;
  readonly recapId: string | undefined;
  /** Hears of the recap as it is stored after a save. */
  readonly onSaved: (snapshot: RecapEditSnapshot) => void;
}

/** The editing of a page's recap. While there is a draft, the page shows `RecapEditor` and `RecapEditorActions` in place of its own. */
export interface RecapEdit extends RecapEditState {
  readonly start: () => Promise<void>;
  readonly cancel: () => Promise<void>;
  readonly save: () => Promise<void>;
}

export function useRecapEdit({ listeningChatId, recapId, onSaved }: RecapEditOptions): RecapEdit {
  const editing = recapEditing(listeningChatId, recapId);
  const latest = useLatest(onSaved);
  const state = useKeptEdit(editing);
  const { start, cancel } = editing;
  const save = async () => {
    const saved = await editing.save();
    if (saved) latest.current(saved);
  };
  return { ...state, start, cancel, save };
}
