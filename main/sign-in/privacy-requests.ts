import * as v from 'valibot';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

const ConsentChange = v.variant('enabled', [
  /** The language of the text that the user has agreed to. */
  v.object({ enabled: v.literal(true), copyLanguage: v.string() }),
  v.object({ enabled: v.literal(false) }),
]);

/** Reads and changes the user's privacy settings. A page that shows another account than the one signed in now is refused. */
export function registerUserPrivacyIpc(
  requests: RequestRegistry,
  { user }: Pick<ZeluClient, 'user'>,
  signedInAccount: () => number | undefined,
): void {
  const checkAccount = (accountId: unknown) => {
    if (typeof accountId !== 'number' || accountId !== signedInAccount()) throw new Error('Privacy account changed');
  };
  requests.handle('userPrivacy.refresh', async (accountId) => {
    checkAccount(accountId);
    return user.refreshProfile({});
  });
  requests.handle('userPrivacy.setContentReview', async (payload) => {
    checkAccount((payload as { accountId?: unknown } | null)?.accountId);
    const { success, output: contentReview } = v.safeParse(ConsentChange, payload);
    if (!success) throw new Error('Invalid content-review consent');
    return user.editProfile({ privacy: { contentReview } });
  });
}
