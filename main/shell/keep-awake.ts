import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { createLogger } from '../../common/logger.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { setGuardScreenEnabled } from '../../platform/native/guard-screen.ts';
import { checked } from '../bridge/answers.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import type { FollowLanguage } from '../i18n/requests.ts';

const logger = createLogger('keep-awake');

/** Lets the pages keep the computer awake. The answered function ends that for good. */
export function registerKeepAwakeIpc(
  requests: RequestRegistry,
  desktop: Pick<Desktop, 'preventDisplaySleep'> & PageBroadcast,
  followLanguage: FollowLanguage,
  showGuardScreen = setGuardScreenEnabled,
): Disposer {
  let release: Disposer | undefined;

  const updateGuardScreen = () => {
    try {
      if (release) showGuardScreen(true, i18n.t('navigation.keepAwake.guardMessage'));
      else showGuardScreen(false);
    } catch (failure) {
      logger.warn('Guard screen update failed.', failure);
    }
  };
  const set = (enabled: boolean) => {
    if (enabled === (release !== undefined)) return;
    release?.();
    release = enabled ? desktop.preventDisplaySleep() : undefined;
    updateGuardScreen();
  };

  followLanguage(() => {
    if (release) updateGuardScreen();
  });
  requests.handle('keepAwake.getEnabled', () => release !== undefined);
  requests.handle(
    'keepAwake.setEnabled',
    checked(v.boolean(), new Error('invalid_keep_awake_state'), (enabled) => {
      set(enabled);
      try {
        desktop.broadcast('keepAwake.onChanged', enabled);
      } catch (failure) {
        logger.warn('Failed to broadcast power state.', failure);
      }
      return enabled;
    }),
  );
  return () => set(false);
}
