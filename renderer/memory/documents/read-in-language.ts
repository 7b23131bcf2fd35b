import { useEffect } from 'react';
import { onLanguageChange } from '../../../common/i18n/i18n.ts';

/** Reads a document again when the user changes the language: the service writes titles and portraits in it. */
export function useReadInLanguage(enabled: boolean, read: () => Promise<unknown>): void {
  useEffect(() => {
    if (!enabled) return;
    // The query itself tells of a failure.
    return onLanguageChange(() => void read().catch(() => {}));
  }, [enabled, read]);
}
