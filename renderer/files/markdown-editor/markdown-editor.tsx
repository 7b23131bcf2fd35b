import { useLayoutEffect, useRef } from 'react';
import type { MarkdownEditing } from './editor-handle.ts';

export interface MarkdownEditorProps {
  editing: MarkdownEditing;
  readOnly?: boolean;
  autoFocus?: boolean;
  className?: string | undefined;
}

/**
 * Shows a text that is being written. The text isn't the component's: while its screen is hidden the component's effects
 * rest, and when the user goes far away it ends.
 */
export function MarkdownEditor({ editing, readOnly = false, autoFocus = false, className }: MarkdownEditorProps) {
  const place = useRef<HTMLDivElement>(null);
  const takesFocus = useRef(autoFocus);
  useLayoutEffect(() => {
    place.current?.append(editing.element);
    if (takesFocus.current) editing.focus();
    return () => {
      // Another screen may have taken it meanwhile.
      if (editing.element.parentNode === place.current) editing.element.remove();
    };
  }, [editing]);
  useLayoutEffect(() => editing.setReadOnly(readOnly), [editing, readOnly]);
  return <div ref={place} className={className} />;
}
