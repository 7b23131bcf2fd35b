import { Generation } from '../common/concurrency/generation.ts';
import type { ThemePreference } from '../common/theme.ts';
import { applyDocumentThemePreference } from './document.ts';

interface SetTheme {
  setTheme(theme: ThemePreference): Promise<ThemePreference>;
}

/** Marks the document with the answer to `setTheme`, unless the page has asked for another theme meanwhile. */
export function withThemeMark<M extends SetTheme>(methods: M): M {
  const requests = new Generation();
  return {
    ...methods,
    async setTheme(theme: ThemePreference) {
      const isLatest = requests.next();
      const answer = await methods.setTheme(theme);
      if (isLatest()) applyDocumentThemePreference(answer);
      return answer;
    },
  };
}
