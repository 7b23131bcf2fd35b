import type { Store } from '../store.ts';
import { Accounts } from './accounts.ts';
import { EmailCodes } from './email-codes.ts';
import { IdentityProvider } from './identity-provider.ts';
import { Pictures } from './pictures.ts';
import { Sessions } from './sessions.ts';
import { Signer } from './signer.ts';

/** Who the users are, and how they prove it. */
export interface Identity {
  readonly signer: Signer;
  readonly accounts: Accounts;
  readonly sessions: Sessions;
  readonly codes: EmailCodes;
  readonly provider: IdentityProvider;
  readonly pictures: Pictures;
}

/** `now` answers milliseconds. */
export function openIdentity(store: Store, now: () => number = Date.now): Identity {
  const signer = new Signer(store, now);
  return {
    signer,
    accounts: new Accounts(store, now),
    sessions: new Sessions(store, signer, now),
    codes: new EmailCodes(store, signer, now),
    provider: new IdentityProvider(store, signer, now),
    pictures: new Pictures(store),
  };
}
