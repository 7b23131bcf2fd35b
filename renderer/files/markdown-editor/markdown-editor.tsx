import { useLayoutEffect, useRef } from 'react';
import type { TextEditing } from './editor-handle.ts';

export interface MarkdownEditorProps {
  editing: TextEditing;
  readOnly?: boolean;
  className?: string | undefined;
}

/**
 * Shows a text that is being written, with the caret where it was. The text isn't the component's: while its screen is hidden the component's effects
 * rest, and when the user goes far away it ends.
 */
export function MarkdownEditor({ editing, readOnly = false, className }: MarkdownEditorProps) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    place.current?.append(editing.element);
    editing.focus();
    return () => {
      // Another screen may have taken it meanwhile.
      if (editing.element.parentNode === place.current) editing.element.remove();
    };
  }, [editing]);
  useLayoutEffect(() => {
    editing.setReadOnly(readOnly);
    // Where a save has failed, the user goes on writing. Until then its button had the focus, or nobody.
    if (!readOnly && document.activeElement?.matches('body, [data-file-editor-bar] *')) editing.focus();
  }, [editing, readOnly]);
  return <div ref={place} className={className} />;
}
