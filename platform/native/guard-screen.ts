import { createLogger } from '../../common/logger.ts';

const logger = createLogger('guard-screen');

/** Stands in for the screen that guards a locked computer which stays awake: it tells what would be shown. */
export function setGuardScreenEnabled(enabled: boolean, text = ''): void {
  logger.info(enabled ? `On: ${text}` : 'Off');
}
