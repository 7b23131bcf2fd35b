import { useEffect, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ZeluPreferences } from '../../../common/preferences.ts';
import { notify } from '../../ui/notices/notify.ts';

const isUserId = (id: number | undefined): id is number => Number.isSafeInteger(id) && Number(id) > 0;

/** Whether this user is still told of the application for phones. A computer keeps that for each of its users, and for good. */
export function useMobileDownloadPromotion(userId: number | undefined): { readonly visible: boolean; readonly dismiss: () => void } {
  /** Unknown until the preferences were read. */
  const [dismissed, setDismissed] = useState<ReadonlySet<number>>();

  useEffect(() => {
    const preferences = window.zelu?.preferences;
    if (!preferences) return;
    let isOver = false;
    const take = ({ mobileDownloadDismissedUserIds }: ZeluPreferences) => {
      if (!isOver) setDismissed((last) => new Set([...(last ?? []), ...mobileDownloadDismissedUserIds]));
    };
    const unlisten = preferences.onChanged(take);
    preferences.get().then(take, () => {});
    return () => {
      isOver = true;
      unlisten();
    };
  }, []);

  const dismiss = () => {
    const preferences = window.zelu?.preferences;
    if (!isUserId(userId) || !preferences) return;
    preferences.update({ mobileDownloadDismissedUserIds: [userId] }).then(
      () => setDismissed((last) => new Set([...(last ?? []), userId])),
      () => notify.error(i18n.t('forYou.error.action')),
    );
  };
  return { visible: isUserId(userId) && dismissed !== undefined && !dismissed.has(userId), dismiss };
}
