import Download from 'lucide-react/icons/download';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { CloseButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Card, clickStartedInInteractiveChild } from '../../ui/surfaces/card.tsx';
import { AppleMark } from '../mobile/apple-mark.tsx';
import { IOS_APP_STORE_URL, MobileAppDownloadDialog } from '../mobile/mobile-app-download-dialog.tsx';
import { GuidePicture } from '../page/guide-picture.tsx';
import styles from './mobile-app-download-card.module.css';

export interface MobileAppDownloadCardProps {
  onDismiss: () => void;
  onOpenAppStore: (url: string) => void;
}

const PLATFORM = 'iOS';

/** Tells of the application for phones. A press anywhere on it shows how to get that. */
export function MobileAppDownloadCard({ onDismiss, onOpenAppStore }: MobileAppDownloadCardProps) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const open = () => setOpen(true);
  return (
    <>
      <Card
        as="aside"
        elevation="none"
        border="none"
        radius="2xl"
        className={styles.card}
        aria-label={t('forYou.mobile.getZelu')}
        onClick={(event) => clickStartedInInteractiveChild(event) || open()}
      >
        <div className={styles.texts}>
          <h2>
            {t('forYou.mobile.getZelu')}
            <span>
              <AppleMark />
              {PLATFORM}
            </span>
          </h2>
          <p>{t('forYou.mobile.description')}</p>
          <Button ref={button} variant="primary" size="compact" shape="pill" onClick={open}>
            <Download {...iconStroke(14)} aria-hidden />
            {t('forYou.mobile.download')}
          </Button>
        </div>
        <GuidePicture />
        <CloseButton label={t('forYou.mobile.dismiss')} size="sm" className={styles.close} onClick={onDismiss} />
      </Card>
      {/* Beside the card: it would take a click in the dialog for one of its own, and open it again. */}
      <MobileAppDownloadDialog
        open={isOpen}
        onClose={() => setOpen(false)}
        onRestoreFocus={() => button.current?.focus({ preventScroll: true })}
        appStoreUrl={IOS_APP_STORE_URL}
        onOpenAppStore={onOpenAppStore}
      />
    </>
  );
}
