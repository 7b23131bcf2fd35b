import { createLogger } from '../../common/logger.ts';

const logger = createLogger('login-item');

let opens = false;

/** Stands in for the system's list of what opens when the user logs in: it keeps the entry and opens nothing. */
export const loginItem = {
  get opensAtLogin(): boolean {
    return opens;
  },
  set opensAtLogin(value: boolean) {
    opens = value;
    logger.info(value ? 'Zelu opens at login' : 'Zelu no longer opens at login');
  },
};
