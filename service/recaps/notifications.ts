import type { ServiceContext } from '../context.ts';
import { say } from '../i18n/texts.ts';
import { now } from '../store.ts';
import { addressOf } from './recaps.ts';

/** A recap that comes later than this after its session is no news. */
const NEWS_SECONDS = 60 * 60;

/** Tells users who are elsewhere that the recap of a session is there, unless they don't want to know. */
export function recapNotifications({ recaps, banners }: ServiceContext): void {
  recaps.onChange(({ account, chat, id, status, content_state, content_version, title, summary, end_at }) => {
    const isNews = id === '' && status === 'ready' && content_version === 1 && end_at > now() - NEWS_SECONDS;
    if (!isNews || content_state === 'no_signal') return;
    const banner = { title: say('recap.ready'), body: title || summary, deepLink: addressOf({ chat }), notificationId: `recap-${chat}` };
    banners.show(account, banner, 'listening_recap_notifications_enabled');
  });
}
