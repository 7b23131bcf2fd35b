export type ThemePreference = 'system' | 'light' | 'dark';

/** The words that earlier versions stored and pages may send, by the preference that each stands for. */
export const THEME_ALIASES: ReadonlyMap<string, ThemePreference> = new Map([
  ['dark', 'dark'],
  ['light', 'light'],
  ['system', 'system'],
  ['システム', 'system'],
  ['ダーク', 'dark'],
  ['ライト', 'light'],
  ['深色', 'dark'],
  ['浅色', 'light'],
  ['系统', 'system'],
  ['跟随系统', 'system'],
]);

export function toThemePreference(value: unknown): ThemePreference | null {
  return typeof value === 'string' ? (THEME_ALIASES.get(value.trim().toLowerCase()) ?? null) : null;
}
