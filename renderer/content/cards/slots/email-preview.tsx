/*
 * Shows an email as lines and a body, cut to a limited height until the reader expands it. After
 * each render the collapsed box is measured, and the toggle appears only if something is cut off.
 * A resize observer repeats the measurement when the content grows without a render. A press
 * anywhere on the box opens the email, unless it ended a drag or landed on the toggle.
 */
import Maximize from 'lucide-react/icons/maximize-2';
import Minimize from 'lucide-react/icons/minimize-2';
import { Fragment, type MouseEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { iconStroke } from '../../../ui/controls/icon-stroke.ts';
import { useDragEnd } from '../../../ui/surfaces/drag-end.ts';
import { alone } from './choices.tsx';
import styles from './email-preview.module.css';
import { SlotDivider } from './slot-stack.tsx';

export interface SlotEmailPreviewProps {
  label: ReactNode;
  /** Facts of one line each, such as the sender. */
  lines: readonly ReactNode[];
  body?: ReactNode;
  /**
   * Without it the preview is not interactive: no cover button is drawn and the box gets no click
   * handler.
   */
  onOpen?: (() => void) | undefined;
  openLabel: string;
  expandLabels: { readonly more: string; readonly less: string };
  /** Off, all of it shows, as something to read. */
  collapsible?: boolean;
}

export function SlotEmailPreview({ label, lines, body, onOpen, openLabel, expandLabels, collapsible = true }: SlotEmailPreviewProps) {
  const root = useRef<HTMLDivElement>(null);
  const [wantsAll, setWantsAll] = useState(false);
  const [overflows, setOverflows] = useState(false);
  // With `collapsible` off this is true from the start, so nothing is measured and no toggle is
  // drawn.
  const isExpanded = !collapsible || wantsAll;
  const { onPointerDown, isDragEnd } = useDragEnd();
  // A click that ends a drag is still kept from the card around, but opens nothing. The cover
  // button stops its own click, so `onOpen` doesn't run a second time here.
  const open = (event: MouseEvent) => alone(isDragEnd(event) ? undefined : onOpen)(event);

  const measure = () => {
    const { current: element } = root;
    // Skipped while expanded, so the last collapsed answer stays. Both heights are whole pixels:
    // 200 in 200 fits, 201 in 200 overflows.
    if (element && !isExpanded) setOverflows(element.scrollHeight > element.clientHeight + 0.5);
  };
  // Has no dependency list on purpose: new lines or a new body can change the height on any
  // render. It runs before the browser paints, so the toggle doesn't flicker in. Setting the same
  // boolean again doesn't keep the renders going.
  useLayoutEffect(measure);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `measure` reads what is there now
  useEffect(() => {
    // Relies on the content block being the last child of the root. An element added after it
    // would be observed in its place.
    const content = root.current?.lastElementChild;
    if (isExpanded || !content) return;
    // Pictures in the body come later than the text.
    const observer = new ResizeObserver(measure);
    observer.observe(content);
    return () => observer.disconnect();
  }, [isExpanded]);

  const Icon = isExpanded ? Minimize : Maximize;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has the cover button
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      ref={root}
      className={styles.email}
      data-expanded={isExpanded}
      data-reading={collapsible ? undefined : true}
      data-interactive={onOpen ? true : undefined}
      onPointerDown={onPointerDown}
      onClick={onOpen && open}
    >
      {onOpen && <button type="button" className={styles.cover} aria-label={openLabel} onClick={alone(onOpen)} />}
      <div className={styles.head}>
        <span>{label}</span>
        {collapsible && (overflows || isExpanded) && (
          <button
            type="button"
            className={styles.toggle}
            aria-label={isExpanded ? expandLabels.less : expandLabels.more}
            aria-expanded={isExpanded}
            onClick={alone(() => setWantsAll(!wantsAll))}
          >
            <Icon {...iconStroke(14)} aria-hidden />
          </button>
        )}
      </div>
      <div className={styles.content}>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place
          <Fragment key={index}>
            {index > 0 && <SlotDivider />}
            <div className={styles.line}>{line}</div>
          </Fragment>
        ))}
        {body !== undefined && (
          <>
            {lines.length > 0 && <SlotDivider />}
            <div className={styles.body} data-expanded={isExpanded}>
              {body}
            </div>
          </>
        )}
      </div>
    </div>
  );
}
