import { type RefObject, useLayoutEffect, useState } from 'react';
import type { FileEditorState } from './file-editor-controls.ts';
import { TextPlace } from './text-place.ts';

/** Keeps the words in sight that the user reads, when the editor takes the place of a file's text and when it goes. Call what it answers at each scroll. */
export function useTextPlace(view: RefObject<Element | null>, state: FileEditorState): (view: Element) => void {
  const [place] = useState(() => new TextPlace());
  const editing = 'editing' in state ? state.editing : undefined;
  useLayoutEffect(() => {
    const block = view.current && place.restore(view.current);
    if (block && editing?.kind === 'document') editing.body.beginAt(block);
  }, [view, place, editing]);
  return (view) => place.note(view);
}
