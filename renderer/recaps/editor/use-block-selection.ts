import { type MouseEvent, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { MarkdownEditing } from '../../files/markdown-editor/editor-handle.ts';
import { isComposing } from '../../ui/input-method.ts';
import { type EditableBlock, editableBlock } from './editable-block.ts';

/** The time that the pointer has for its way from the text to the handle. */
const HOVER_EXIT_DELAY_MS = 150;

/** The handle and the menu of a block. */
const isOnTools = (target: EventTarget | null) => target instanceof Element && target.closest('[data-block-tools]') !== null;

/** Which block of the text the pointer is on, and which one the user has taken hold of to change its format. */
export function useBlockSelection(place: RefObject<HTMLElement | null>, editing: MarkdownEditing, saving: boolean) {
  const [hovered, setHovered] = useState<EditableBlock | null>(null);
  const [selected, setSelected] = useState<EditableBlock | null>(null);
  const exit = useRef<ReturnType<typeof setTimeout>>(undefined);

  const [wasSaving, setWasSaving] = useState(saving);
  if (saving !== wasSaving) {
    setWasSaving(saving);
    setSelected(null);
    setHovered(null);
  }

  useEffect(() => () => clearTimeout(exit.current), []);
  useLayoutEffect(() => {
    if (!selected) return;
    editing.markBlock(selected.index, { 'data-recap-selected-block': 'true' });
    return () => editing.markBlock(undefined);
  }, [editing, selected]);

  useEffect(() => {
    if (!selected) return;
    const ending = new AbortController();
    const options = { capture: true, signal: ending.signal };
    const press = ({ target }: Event) => {
      if (!isOnTools(target)) setSelected(null);
    };
    const type = (event: KeyboardEvent) => {
      if (event.key === 'Escape') {
        event.preventDefault();
        event.stopPropagation();
        setSelected(null);
        setHovered(selected);
      } else if (isComposing(event) || event.key.length === 1 || event.key === 'Backspace' || event.key === 'Delete') setSelected(null);
    };
    document.addEventListener('pointerdown', press, options);
    document.addEventListener('keydown', type, options);
    return () => ending.abort();
  }, [selected]);

  const follow = ({ target }: MouseEvent) => {
    clearTimeout(exit.current);
    if (selected || saving || isOnTools(target)) return;
    const block = editableBlock(target, place.current);
    setHovered((last) => (last?.element === block?.element ? last : block));
  };
  const leave = () => {
    clearTimeout(exit.current);
    exit.current = setTimeout(setHovered, HOVER_EXIT_DELAY_MS, null);
  };
  return {
    hovered: selected || saving ? null : hovered,
    selected: saving ? null : selected,
    bodyEvents: { onMouseEnter: follow, onMouseMove: follow, onMouseLeave: leave },
    handleEvents: {
      onMouseEnter: () => clearTimeout(exit.current),
      onMouseLeave: () => setHovered(null),
      onClick() {
        clearTimeout(exit.current);
        setSelected(hovered);
        setHovered(null);
      },
    },
    onScroll() {
      clearTimeout(exit.current);
      setSelected(null);
      setHovered(null);
    },
    toggleFormat() {
      if (selected) editing.setBlockFormat(selected.format === 'heading' ? 'paragraph' : 'heading', selected.index);
      setSelected(null);
    },
  };
}
