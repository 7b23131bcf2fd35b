import type { SignInState } from '../common/sign-in.ts';
import { startI18n } from './i18n/language.ts';
import { MainWindow } from './shell/main-window-shell.tsx';
import { mountRenderer } from './shell/start.tsx';

/** Shows the application in place of the document's splash, with what is known of the user by then. */
export function showApplication(signIn: SignInState | undefined): void {
  startI18n();
  mountRenderer(<MainWindow signIn={signIn} />);
}
