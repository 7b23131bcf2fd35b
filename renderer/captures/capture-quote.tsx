import Check from 'lucide-react/icons/check';
import Copy from 'lucide-react/icons/copy';
import Flag from 'lucide-react/icons/flag-triangle-right';
import StickyNote from 'lucide-react/icons/sticky-note';
import { alone } from '../content/cards/slots/choices.tsx';
import { Markdown } from '../content/markdown/markdown.tsx';
import { classNames } from '../ui/class-names.ts';
import { writeClipboardText } from '../ui/clipboard.ts';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import { useCopied } from '../ui/use-copied.ts';
import styles from './capture-quote.module.css';

export function CopyButton({ text, copyLabel }: { text: string; copyLabel: string }) {
  const [isCopied, showCopied] = useCopied();
  const copy = async () => {
    await writeClipboardText(text);
    showCopied();
  };
  const Glyph = isCopied ? Check : Copy;
  return (
    <IconButton label={copyLabel} variant="ghost" size="xs" onClick={alone(() => void copy().catch(() => {}))}>
      <Glyph {...iconStroke(14)} aria-hidden />
    </IconButton>
  );
}

export interface CaptureQuoteProps {
  variant: 'note' | 'highlight';
  label: string;
  heading?: string | undefined;
  excerpt?: string | undefined;
  time?: string | undefined;
  copyLabel: string;
  presentation?: 'card' | 'timeline';
  showCopy?: boolean;
  processing?: boolean;
  className?: string;
}

/** A note, or a moment that the user has marked, in its own words. */
export function CaptureQuote({
  variant,
  label,
  heading,
  excerpt = '',
  time,
  copyLabel,
  presentation = 'card',
  showCopy = true,
  processing = false,
  className,
}: CaptureQuoteProps) {
  const isNote = variant === 'note';
  return (
    <div
      className={classNames(styles.quote, className)}
      data-variant={variant}
      data-presentation={presentation}
      aria-busy={processing || undefined}
    >
      <CaptureQuoteHeader variant={variant} label={label} excerpt={excerpt} copyLabel={copyLabel} showCopy={showCopy && !processing} />
      {processing ? (
        <SkeletonLine width="80%" />
      ) : (
        (heading || excerpt) && (
          <div className={styles.body}>
            {heading && <p className={styles.heading}>{heading}</p>}
            {excerpt && <Markdown text={excerpt} appear={false} keepLineBreaks={isNote} />}
          </div>
        )
      )}
      {isNote && time && <span className={styles.time}>{time}</span>}
    </div>
  );
}

type CaptureQuoteHeaderProps = Pick<CaptureQuoteProps, 'variant' | 'label' | 'copyLabel' | 'showCopy'> & { excerpt: string };

export function CaptureQuoteHeader({ variant, label, excerpt, copyLabel, showCopy = true }: CaptureQuoteHeaderProps) {
  const Glyph = variant === 'note' ? StickyNote : Flag;
  return (
    <div className={styles.head}>
      <Glyph {...iconStroke(14)} aria-hidden />
      <span className={styles.label}>{label}</span>
      {showCopy && excerpt && <CopyButton text={excerpt} copyLabel={copyLabel} />}
    </div>
  );
}
