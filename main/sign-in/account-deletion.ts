import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { AuthManager } from './manager.ts';

/**
 * A page has the service delete the account. What pages have stored of it goes, too: `forgetPages` settles that before, so that
 * it holds however Zelu ends, and it is taken back when the account stays.
 */
export function registerAccountDeletion(
  requests: RequestRegistry,
  auth: Pick<AuthManager, 'getState' | 'isDeletingAccount'>,
  forgetPages: () => Disposer,
): void {
  const userId = () => auth.getState().userinfo?.id;
  let account: number | undefined;
  let keepPages: Disposer = () => {};
  requests.handle('auth.setDeletingAccount', (isUnderWay) => {
    auth.isDeletingAccount = isUnderWay === true;
    if (auth.isDeletingAccount) {
      account = userId();
      keepPages = forgetPages();
    } else if (account !== undefined && account === userId()) {
      keepPages();
    }
  });
}
