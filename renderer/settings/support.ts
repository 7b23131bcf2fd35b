import { SUPPORT_EMAIL } from '../../common/addresses.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';

/** For when no mail program opens: answers whether the user wants to copy the support's address. */
export const confirmContactSupportFallback = (): Promise<boolean> =>
  confirm({
    title: i18n.t('settings.support.contactSupport'),
    description: i18n.t('settings.support.contactFallback.body', { email: SUPPORT_EMAIL }),
    confirmLabel: i18n.t('settings.support.contactFallback.copy'),
  });
