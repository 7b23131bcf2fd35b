import { i18n } from '../../../common/i18n/i18n.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { notify } from '../../ui/notices/notify.ts';

/** Answers whether the prompt is on the clipboard. */
export async function copyPrompt(text: string): Promise<boolean> {
  try {
    await writeClipboardText(text);
    return true;
  } catch {
    notify.error(i18n.t('memory.import.copyFailed'));
    return false;
  }
}
