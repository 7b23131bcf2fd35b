/*
 * Turns a context-menu click on selected text into a menu with an editor, and hands the confirmed
 * wording to `onSubmit`. Fields that aren't disabled put their element and descriptor into a map
 * owned by the scope around them, and `resolveSelection` looks the selection up there when the
 * menu opens or a gesture ends. The capture made at opening stays with the editor until `confirm`,
 * so a selection made later doesn't change what is submitted. The scope doesn't rewrite the texts
 * itself.
 */
import { createContext, type MouseEvent, type ReactNode, useCallback, useContext, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { isVisibleText } from '../../../common/visible-text.ts';
import { useContextMenu } from '../../ui/menus/context-menu.tsx';
import styles from './correction.module.css';
import { CorrectionPopover } from './correction-popover.tsx';
import { CORRECTION_FIELD_ATTRIBUTE, resolveSelection } from './selection.ts';
import type { CorrectionFieldDescriptor, CorrectionSubmission, SelectionCapture } from './types.ts';
import { notifyConflict } from './use-text-correction.ts';

/** Lets the user correct a word of a text where it stands: select it, and choose "Edit" in its menu. */

interface CorrectionRegistry {
  readonly register: (element: Element, descriptor: CorrectionFieldDescriptor) => void;
  readonly unregister: (element: Element) => void;
}

/**
 * Null outside a scope: a field there still draws its children but registers nothing.
 */
const CorrectionRegistryContext = createContext<CorrectionRegistry | null>(null);

/** Between a selection and its menu. */
const SELECTION_GAP_PX = 6;

export interface CorrectionScopeProps {
  /** Whether the menu is offered. Selections are told in any case. */
  enabled: boolean;
  onSubmit: (submission: CorrectionSubmission) => Promise<unknown>;
  /** Hears what is selected after each gesture that can have changed it. */
  onSelectionCapture?: (capture: SelectionCapture | null) => void;
  children: ReactNode;
}

export function CorrectionScope({ enabled, onSubmit, onSelectionCapture, children }: CorrectionScopeProps) {
  const { t } = useTranslation();
  const menu = useContextMenu();
  const fields = useRef(new Map<Element, CorrectionFieldDescriptor>()).current;
  // Kept in a ref so that its identity holds across renders. A new object each time would change
  // the context value and make every field register again.
  const registry = useRef<CorrectionRegistry>({
    register: (element, descriptor) => void fields.set(element, descriptor),
    unregister: (element) => void fields.delete(element),
  }).current;
  const isComposing = useRef(false);
  /** The correction whose menu is open: one that was left behind mustn't close the next one's. */
  const shown = useRef<SelectionCapture>(null);

  // An invisible or unchanged wording submits nothing, but still closes the menu through
  // `finally`, as does a submission that fails.
  const confirm = async (capture: SelectionCapture, value: string) => {
    const { field, fieldElement, selectedText, renderedOccurrenceIndex } = capture;
    const correctedText = value.trim();
    try {
      if (!isVisibleText(correctedText) || correctedText === selectedText) return;
      // The occurrence index was counted inside this element. Once the element has left the page
      // the count proves nothing, so the user hears of a conflict instead.
      if (fieldElement.isConnected) await onSubmit({ field, selectedText, renderedOccurrenceIndex, correctedText });
      else notifyConflict();
    } finally {
      if (shown.current === capture) menu.close();
    }
  };

  const openMenu = (event: MouseEvent) => {
    if (!enabled || isComposing.current) return;
    const capture = resolveSelection(fields);
    // The drawn text can differ from the stored one: "a b" selected from "a **b**" isn't found in
    // the source, and no menu of ours opens.
    if (!capture?.sourceMatch) return;
    shown.current = capture;
    // Below both the selection and the pointer: with the selection ending at 120 and the pointer
    // at 110, the menu stands at 126.
    const y = Math.max(capture.range.getBoundingClientRect().bottom, event.clientY) + SELECTION_GAP_PX;
    const editor = <CorrectionPopover initialValue={capture.selectedText} onConfirm={(value) => confirm(capture, value)} />;
    menu.open(event, [{ label: t('correction.menu'), content: editor }], { x: event.clientX, y });
  };

  const report = onSelectionCapture && (() => !isComposing.current && onSelectionCapture(resolveSelection(fields)));
  return (
    <CorrectionRegistryContext value={registry}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hears what happens to the texts inside */}
      <div
        className={styles.scope}
        onContextMenu={openMenu}
        onMouseUp={report && (({ button }) => button === 0 && report())}
        onKeyUp={report && (({ key }) => key === 'Shift' && report())}
        onCompositionStart={() => {
          isComposing.current = true;
        }}
        onCompositionEnd={() => {
          isComposing.current = false;
        }}
      >
        {children}
      </div>
      {menu.node}
    </CorrectionRegistryContext>
  );
}

export interface CorrectionFieldProps {
  descriptor: CorrectionFieldDescriptor;
  disabled?: boolean;
  children: ReactNode;
}

/** Marks a text that can be corrected. */
export function CorrectionField({ descriptor: { fieldPath, sourceText, prefix }, disabled = false, children }: CorrectionFieldProps) {
  const registry = useContext(CorrectionRegistryContext);
  // Depends on the descriptor's strings, not on the object, so a parent that builds an equal
  // descriptor on each render causes no new registration.
  const register = useCallback(
    (element: HTMLDivElement) => {
      // The attribute is still set on a disabled field, so a selection in it finds this element,
      // misses it in the map and resolves to null.
      if (disabled || !registry) return;
      registry.register(element, { fieldPath, sourceText, prefix });
      return () => registry.unregister(element);
    },
    [registry, disabled, fieldPath, sourceText, prefix],
  );
  return (
    <div ref={register} {...{ [CORRECTION_FIELD_ATTRIBUTE]: '' }}>
      {children}
    </div>
  );
}
