/*
 * Starts the translations and then mounts the pill's root component inside the auth state, which
 * is told that this is a second window.
 */
import { FLOATING_WINDOW_BACKGROUND_QUERY_PARAM, NATIVE_GLASS_BACKGROUND_QUERY_VALUE } from '../../common/pill.ts';
import { startI18n } from '../i18n/language.ts';
import { AuthStateProvider } from '../server/auth-state.tsx';
import { mountRenderer } from '../shell/start.tsx';
import { FloatingWindowRoot } from './floating-window.tsx';

/** The pill's page. */

const hasNativeGlass =
  new URLSearchParams(window.location.search).get(FLOATING_WINDOW_BACKGROUND_QUERY_PARAM) === NATIVE_GLASS_BACKGROUND_QUERY_VALUE;

// Comes before the mount, so the first render already finds the translations started.
startI18n();
mountRenderer(
  <AuthStateProvider isSecondWindow>
    <FloatingWindowRoot background={hasNativeGlass ? 'native-glass' : 'page'} />
  </AuthStateProvider>,
);
