import { i18n } from '../../../common/i18n/i18n.ts';

type Modifiers = Pick<KeyboardEvent, 'metaKey' | 'ctrlKey'>;

/** Whether the key that shortcuts are pressed with is held: Command on macOS, Control elsewhere. */
export const hasShortcutModifier = (event: Modifiers, platform: string): boolean => (platform === 'darwin' ? event.metaKey : event.ctrlKey);

/** The shortcut with that key, as keyboards of the system name it. */
export const shortcutLabel = (platform: string, key: string): string =>
  platform === 'darwin' ? `⌘${key}` : `${i18n.t('desktop.key.control')} ${key}`;

/** Whether the event is of that very key. */
export const isShortcutModifierKey = ({ key }: Pick<KeyboardEvent, 'key'>, platform: string): boolean =>
  key === (platform === 'darwin' ? 'Meta' : 'Control');

/** 1 to 9. Some keyboards need Shift for digits, so the place of the key counts too. */
export function shortcutDigit({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): number | undefined {
  const digit = /^[1-9]$/.exec(key)?.[0] ?? /^Digit([1-9])$/.exec(code)?.[1];
  return digit === undefined ? undefined : Number(digit);
}
