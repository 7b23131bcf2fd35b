import { DISCORD_URL, SUPPORT_EMAIL } from '../../../common/addresses.ts';
import { SingleFlight } from '../../../common/concurrency/single-flight.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { openExternalUrl } from '../../ui/links/external-links.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { SupportControls } from '../controls.ts';
import { supportFeedback } from './support-feedback.ts';

/** The ways to the makers: a report, a letter, the community. */

const contacting = new SingleFlight<void>();

/** Begins a letter to support in the user's mail program. */
export const contactSupport = (): Promise<void> =>
  contacting.run(async () => {
    if (!window.zelu) return;
    try {
      const outcome = await openExternalUrl(await supportLetter());
      if (outcome === 'failed' && (await confirmContactSupportFallback())) {
        await writeClipboardText(SUPPORT_EMAIL);
        notify.success(i18n.t('settings.support.emailCopied'));
      }
    } catch {
      notify.error(i18n.t('forYou.error.action'));
    }
  });

/** Tells what support would have to ask for. */
async function supportLetter(): Promise<string> {
  const { auth, diagnostics, app } = window.zelu ?? {};
  const [signIn, environment] = await Promise.all([
    auth?.getState().catch(() => undefined),
    diagnostics?.getEnvironmentInfo().catch(() => undefined),
  ]);
  const system = environment?.system;
  const details = [
    [i18n.t('chat.card.generic.email'), signIn?.userinfo?.email],
    [i18n.t('errorBoundary.environment.appVersion'), app?.version],
    [i18n.t('errorBoundary.environment.os'), system && `${system.platform} ${system.osVersion}`],
    [i18n.t('errorBoundary.environment.arch'), system?.arch],
    [i18n.t('settings.general.language.label'), i18n.resolvedLanguage || i18n.language],
  ].flatMap(([label, value]) => (value ? [`${label}: ${value}`] : []));
  const body = ['', '', '—'.repeat(7), ...details].join('\n');
  return `mailto:${SUPPORT_EMAIL}?subject=${encodeURIComponent('Zelu support request')}&body=${encodeURIComponent(body)}`;
}

/** For when no mail program opens: answers whether the user wants to copy the support's address. */
const confirmContactSupportFallback = (): Promise<boolean> =>
  confirm({
    title: i18n.t('settings.support.contactSupport'),
    description: i18n.t('settings.support.contactFallback.body', { email: SUPPORT_EMAIL }),
    confirmLabel: i18n.t('settings.support.contactFallback.copy'),
  });

async function joinDiscord(): Promise<void> {
  if ((await openExternalUrl(DISCORD_URL)) === 'failed') notify.error(i18n.t('forYou.error.action'));
}

const SUPPORT_ACTIONS: Pick<SupportControls, 'onSendFeedback' | 'onContactSupport' | 'onJoinDiscord'> = {
  onSendFeedback: () => supportFeedback.open(),
  onContactSupport: () => void contactSupport(),
  ...(DISCORD_URL && { onJoinDiscord: () => void joinDiscord() }),
};

export const useSupportActions = () => SUPPORT_ACTIONS;
