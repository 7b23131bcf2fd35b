import { i18n } from '../../common/i18n/i18n.ts';
import { normalizeUiLanguage } from '../../common/i18n/languages.ts';
import { createLogger } from '../../common/logger.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

const logger = createLogger('i18n');

/** Brings something that the main process shows or has told others, such as the menu, to the new language. */
type LanguageFollower = () => unknown;
/** Runs the follower after each change of the language, and at once where it has changed already. */
export type FollowLanguage = (follower: LanguageFollower) => void;

/**
 * Lets the pages read and change the language of the main process. The pages send theirs as soon as they load,
 * so this comes before the first window; the answered function takes what must follow a change once it exists.
 */
export function registerI18nIpc(requests: RequestRegistry): FollowLanguage {
  const followers: LanguageFollower[] = [];
  let changed = false;

  const run = async (follower: LanguageFollower) => {
    try {
      await follower();
    } catch (failure) {
      logger.error('Something could not follow the change of language:', failure);
    }
  };

  requests.handle('i18n.getLanguage', () => ({ language: normalizeUiLanguage(i18n.language) }));
  requests.handle('i18n.setLanguage', async (value: unknown) => {
    const language = normalizeUiLanguage(typeof value === 'string' ? value : undefined);
    if (language !== i18n.language) {
      await i18n.changeLanguage(language);
      changed = true;
      await Promise.all(followers.map(run));
    }
    return { language };
  });

  return (follower) => {
    followers.push(follower);
    if (changed) void run(follower);
  };
}
