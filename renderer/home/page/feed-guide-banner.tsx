import Download from 'lucide-react/icons/download';
import type { ComponentProps } from 'react';
import { Button } from '../../ui/controls/button.tsx';
import { CloseButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { AppleMark } from '../mobile/apple-mark.tsx';
import type { HomeGuideBanner, OnHomeAction } from '../records.ts';
import { FeedAvatar } from './feed-avatar.tsx';
import styles from './feed-guide-banner.module.css';
import { GuidePicture } from './guide-picture.tsx';

/** Tells of something that Zelu has besides this application. */
export function FeedGuideBanner({ banner, onAction }: { banner: HomeGuideBanner; onAction: OnHomeAction }) {
  const { id: bannerId, caption, title, platform, message, actionTitle, dismissLabel } = banner;
  const open = actionTitle ? () => onAction({ type: 'openGuide', bannerId }) : undefined;
  return (
    <article className={styles.banner}>
      <Pressable onClick={open} aria-label={open && actionTitle} className={styles.avatar}>
        <FeedAvatar avatar={{ kind: 'symbol', symbol: 'brand' }} />
      </Pressable>
      <div className={styles.column}>
        <p className={styles.caption}>{caption}</p>
        <Pressable onClick={open} className={styles.texts}>
          <span className={styles.title}>
            {title}
            {platform && (
              <span className={styles.platform}>
                <AppleMark />
                {platform}
              </span>
            )}
          </span>
          <span className={styles.message}>{message}</span>
        </Pressable>
        {open && (
          <Button size="compact" tone="neutral" className={styles.action} onClick={open}>
            <Download {...iconStroke(14)} aria-hidden />
            {actionTitle}
          </Button>
        )}
      </div>
      <Pressable onClick={open} aria-label={open && actionTitle} className={styles.picture}>
        <GuidePicture />
      </Pressable>
      <CloseButton label={dismissLabel} size="sm" className={styles.close} onClick={() => onAction({ type: 'dismissBanner', bannerId })} />
    </article>
  );
}

/** A button where a press does something, and plain elsewhere. Keys reach the button that says what it does. */
const Pressable = ({ onClick, ...attributes }: Pick<ComponentProps<'button'>, 'onClick' | 'className' | 'children' | 'aria-label'>) =>
  onClick ? <button type="button" tabIndex={-1} onClick={onClick} {...attributes} /> : <div {...attributes} />;
