import Check from 'lucide-react/icons/check';
import Copy from 'lucide-react/icons/copy';
import { type FocusEvent, type PointerEvent, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../ui/class-names.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { IconButton, type IconButtonProps } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { useCopied } from '../../ui/use-copied.ts';
import styles from './action-buttons.module.css';

const both =
  <E,>(own: (event: E) => void, others?: (event: E) => void) =>
  (event: E) => {
    own(event);
    others?.(event);
  };

/** A small button under a message. Its hint stands outside the feed, which would cut it off, and goes when anything scrolls. */
export function ChatActionButton({ label, onPointerEnter, onPointerLeave, onFocus, onBlur, ...attributes }: IconButtonProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [box, setBox] = useState<DOMRect>();

  useLayoutEffect(() => {
    if (!anchor) return;
    setBox(anchor.getBoundingClientRect());
    const close = () => setAnchor(null);
    window.addEventListener('scroll', close, true);
    window.addEventListener('resize', close);
    return () => {
      window.removeEventListener('scroll', close, true);
      window.removeEventListener('resize', close);
      setBox(undefined);
    };
  }, [anchor]);

  const point = (event: PointerEvent<HTMLButtonElement>) => setAnchor(event.currentTarget);
  // A click leaves the focus on the button as well. Only the focus of the keyboard shows the hint.
  const focus = ({ currentTarget }: FocusEvent<HTMLButtonElement>) => currentTarget.matches(':focus-visible') && setAnchor(currentTarget);
  const leave = () => setAnchor(null);
  return (
    <>
      <IconButton
        {...attributes}
        label={label}
        onPointerEnter={both(point, onPointerEnter)}
        onPointerLeave={both(leave, onPointerLeave)}
        onFocus={both(focus, onFocus)}
        onBlur={both(leave, onBlur)}
        // The text that is being written keeps the focus.
        onMouseDown={(event) => event.preventDefault()}
      />
      {anchor &&
        box &&
        !attributes['aria-expanded'] &&
        createPortal(
          <div
            className={classNames('zelu-tooltip', styles.hint)}
            style={{ left: box.left, top: box.top, width: box.width, height: box.height }}
          >
            <Tooltip label={label} />
          </div>,
          document.body,
        )}
    </>
  );
}

export interface ChatCopyButtonProps {
  /** Markdown. */
  text: string;
  messageKey: string;
  className?: string;
  size?: IconButtonProps['size'];
  onCopied?: (characterCount: number) => void;
}

export function ChatCopyButton({ text, messageKey, className, size = 'xs', onCopied }: ChatCopyButtonProps) {
  const { t } = useTranslation();
  const [isCopied, showCopied] = useCopied();

  const copy = async () => {
    let copyText: string;
    try {
      // Imported on demand, as the parser is large. Whatever drew the answer has loaded it already.
      copyText = (await import('../../content/markdown/product-links.ts')).zeluMarkdownToCopyText(text);
      await writeClipboardText(copyText);
    } catch {
      notify.error(t('chat.action.copyFailed'), { id: `chat-copy-failed-${messageKey}` });
      return;
    }
    onCopied?.(copyText.length);
    showCopied();
  };
  const Glyph = isCopied ? Check : Copy;
  return (
    <ChatActionButton
      variant="ghost"
      size={size}
      className={className}
      label={t(isCopied ? 'chat.action.copied' : 'chat.action.copy')}
      data-copied={isCopied}
      onClick={copy}
    >
      <Glyph {...iconStroke(14)} aria-hidden />
    </ChatActionButton>
  );
}
