import { i18n } from '../../common/i18n/i18n.ts';
import { notify } from '../ui/notices/notify.ts';

/** The one notice that tells of all quick captures but clips. Each text takes the place of the last. */

const id = 'chat-quick-capture';

export const showProgress = (title: string) => void notify.loading(title, { id });
export const dismissNotice = () => notify.dismiss(id);

export interface SecondChance {
  readonly retry: () => void;
  /** The user has closed the notice. */
  readonly onGivenUp?: () => void;
}

/** What can be tried again would be lost with the notice, so that one stays. */
export function showError(title: string, chance?: SecondChance): void {
  if (!chance) return void notify.error(title, { id, closable: false });
  const action = { label: i18n.t('chat.quickCapture.button.retry'), onClick: chance.retry };
  notify.error(title, { id, action, duration: 0, ...(chance.onGivenUp && { onDismiss: chance.onGivenUp }) });
}
