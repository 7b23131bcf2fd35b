import QrCode from 'lucide-react/icons/qr-code';
import { useId, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { DialogChrome } from '../../ui/dialogs/dialog-chrome.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { AppleMark } from './apple-mark.tsx';
import styles from './mobile-app-download-dialog.module.css';
import { qrCodeImage } from './qr-code.ts';

/** The application's page in the App Store; empty until it is there. */
export const IOS_APP_STORE_URL = '';

export interface MobileAppDownloadDialogProps {
  open: boolean;
  onClose: () => void;
  /** Takes over where the focus goes when the dialog closes. Without it, it returns to where it was. */
  onRestoreFocus?: () => void;
  /** Empty while there is nothing to download. */
  appStoreUrl: string;
  onOpenAppStore?: (url: string) => void;
}

/** Brings Zelu to the user's phone. */
export function MobileAppDownloadDialog({ open, onClose, onRestoreFocus, appStoreUrl, onOpenAppStore }: MobileAppDownloadDialogProps) {
  const { t } = useTranslation();
  const description = useId();
  const code = useMemo(() => appStoreUrl && qrCodeImage(appStoreUrl), [appStoreUrl]);
  const download = () => (appStoreUrl && onOpenAppStore ? onOpenAppStore(appStoreUrl) : notify.info(t('forYou.mobile.comingSoon')));
  const restoreFocus = (event: Event) => {
    event.preventDefault();
    onRestoreFocus?.();
  };
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('forYou.mobile.dialogTitle')}
      aria-describedby={description}
      onCloseAutoFocus={onRestoreFocus && restoreFocus}
    >
      <div className={styles.content}>
        {code ? (
          <img id={description} className={styles.code} src={code} alt={t('forYou.mobile.qrAlt')} width={160} height={160} />
        ) : (
          <div className={styles.code} role="status">
            <QrCode {...iconStroke(24)} aria-hidden />
            <span id={description}>{t('forYou.mobile.comingSoon')}</span>
          </div>
        )}
        <Button shape="pill" tone="neutral" onClick={download}>
          <AppleMark />
          {t('forYou.mobile.downloadIos')}
        </Button>
      </div>
    </DialogChrome>
  );
}
