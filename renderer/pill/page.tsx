import { startI18n } from '../i18n/language.ts';
import { AuthStateProvider } from '../server/auth-state.tsx';
import { mountRenderer } from '../shell/start.tsx';
import { FloatingWindowRoot } from './floating-window.tsx';

/** The pill's page. */

startI18n();
mountRenderer(
  <AuthStateProvider isSecondWindow>
    <FloatingWindowRoot />
  </AuthStateProvider>,
);
