import type { SignInState } from '../common/sign-in.ts';
import type { StorageCopy } from '../common/storage-copies.ts';
import { startI18n } from './i18n/language.ts';
import { MainWindow } from './shell/main-window-shell.tsx';
import { mountRenderer } from './shell/start.tsx';
import { applyServerStorageScopeBarrier } from './shell/storage-scope.ts';
import { restoreStorage } from './storage-copies.ts';

/** Shows the application in place of the document's splash, with what is known of the user by then. */
export function showApplication(signIn: SignInState | undefined, storageCopies?: readonly StorageCopy[]): void {
  // The copies belong to the present servers, so what is left of others goes first.
  applyServerStorageScopeBarrier(window.zelu?.config.storageScopeId ?? '');
  if (storageCopies) restoreStorage(storageCopies);
  startI18n();
  mountRenderer(<MainWindow signIn={signIn} />);
}
