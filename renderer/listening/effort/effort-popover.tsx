/*
 * Renders a non-modal dialog into the document body, in which a level is picked on a stepped
 * slider and, where models are offered, a model from a menu. The committed level comes in as
 * `selectedIndex` and leaves through `onSelectLevel`; the reset button takes the same way out with
 * the default index. Only the index under a dragged knob is held here, and it decides which title
 * and summary are shown. Opening and closing are up to the parent, which passes `open` and
 * `presence` and hears through `onTabOut` when Tab would lead out of the dialog.
 */
import RotateCcw from 'lucide-react/icons/rotate-ccw';
import { type KeyboardEvent, type RefObject, useId, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { DropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import type { Presence } from '../../ui/transitions/presence.ts';
import type { ListeningEffortContent } from './effort-content.ts';
import styles from './effort-control.module.css';
import { useResetSpin } from './reset-spin.ts';
import { clampIndex } from './slider/detent-state.ts';
import { SteppedSlider } from './slider/stepped-slider.tsx';

interface EffortPopoverProps {
  id: string;
  ref: RefObject<HTMLDivElement | null>;
  presence: Presence;
  open: boolean;
  content: ListeningEffortContent;
  selectedIndex: number;
  onSelectLevel: (index: number) => void;
  onSelectModel: (modelId: string) => void;
  /** Tab leads beyond the first or the last control. */
  onTabOut: () => void;
}

/**
 * Does nothing while the popover isn't mounted or holds no slider. `preventScroll` keeps the page
 * from jumping when the focus moves.
 */
export const focusSlider = (popover: HTMLElement | null) =>
  popover?.querySelector<HTMLElement>('[role="slider"]')?.focus({ preventScroll: true });

/** The choice of a level and a model. Its words follow the knob while it is dragged. */
export function EffortPopover({
  id,
  ref,
  presence,
  open,
  content,
  selectedIndex,
  onSelectLevel,
  onSelectModel,
  onTabOut,
}: EffortPopoverProps) {
  const { t } = useTranslation();
  const titleId = useId();
  // Undefined while there is no preview; the words then follow `selectedIndex`.
  const [previewIndex, setPreviewIndex] = useState<number>();
  const reset = useResetSpin();
  const { levels, models, modelName, syncNonce } = content;
  // With four levels a default of 7 becomes 3. With no levels the result is -1, which is why the
  // reads of `shown` below allow for undefined.
  const defaultIndex = clampIndex(content.defaultIndex, levels.length);
  // A preview counts only while open, so one left over from a drag can't decide the words during
  // closing. `??` lets a preview of index 0 through.
  const shown = levels[clampIndex((open ? previewIndex : undefined) ?? selectedIndex, levels.length)];

  const tabOut = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Tab') return;
    // Found in document order, without disabled buttons: while reset is disabled, Shift+Tab leads
    // out from the control after it.
    const controls = [...event.currentTarget.querySelectorAll('button:enabled, [role="slider"]')];
    if (event.target !== controls.at(event.shiftKey ? 0 : -1)) return;
    // The portal stands at the end of the body, so the browser's own next stop would follow that
    // place in the document. The parent decides instead.
    event.preventDefault();
    onTabOut();
  };

  // `inert` keeps focus and clicks out as soon as `open` is false, while the element can stay
  // mounted for its closing transition.
  return createPortal(
    <div
      id={id}
      ref={ref}
      className={styles.popover}
      role="dialog"
      aria-modal={false}
      aria-labelledby={titleId}
      inert={!open}
      data-state={presence.state}
      onTransitionEnd={presence.onTransitionEnd}
      onKeyDown={tabOut}
    >
      <header>
        <h2 id={titleId} data-silent={shown?.id === 'silent' || undefined}>
          {shown?.title}
        </h2>
        <IconButton
          label={t('listening.workspace.aiEffortReset')}
          variant="ghost"
          size="sm"
          disabled={selectedIndex === defaultIndex}
          onClick={() => {
            reset.spin();
            onSelectLevel(defaultIndex);
            // The button is about to be disabled, and would lose the focus.
            focusSlider(ref.current);
          }}
        >
          <RotateCcw ref={reset.icon} {...iconStroke(14)} aria-hidden />
        </IconButton>
      </header>
      {models.length > 0 ? (
        <DropdownMenu
          label={t('listening.workspace.aiEffortModelTitle')}
          value={(models.find(({ selected }) => selected) ?? models[0])?.id}
          options={models.map(({ id, name, costTierLabel }) => ({
            key: id,
            label: name,
            ...(costTierLabel && { description: costTierLabel }),
          }))}
          triggerActivation="click"
          side="top"
          align="center"
          className={styles.models ?? ''}
          onValueChange={onSelectModel}
        />
      ) : (
        <p className={styles.models}>{modelName}</p>
      )}
      <SteppedSlider
        stepCount={levels.length}
        selectedIndex={selectedIndex}
        syncNonce={syncNonce}
        valueText={shown?.title ?? ''}
        ariaLabel={t('listening.workspace.aiEffort')}
        onPreviewIndex={setPreviewIndex}
        onChange={onSelectLevel}
      />
      <p className={styles.summary}>{shown?.summary}</p>
    </div>,
    document.body,
  );
}
