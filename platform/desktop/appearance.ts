import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { Logger } from '../../common/logger.ts';
import type { ThemePreference } from '../../common/theme.ts';
import type { DevToolsSession } from './devtools.ts';

export type ColorScheme = Exclude<ThemePreference, 'system'>;

/**
 * The theme of all windows. Each `Emulation.setEmulatedMedia` replaces all that earlier ones said,
 * so nothing else may call it for an application window.
 */
export class Appearance {
  readonly #updated: Listeners<[]>;
  readonly #sessions = new Set<DevToolsSession>();
  #themeSource: ThemePreference = 'system';
  #systemScheme: ColorScheme | undefined;

  constructor(logger: Logger) {
    this.#updated = new Listeners((failure) => logger.error('A listener to the theme failed:', failure));
  }

  get themeSource(): ThemePreference {
    return this.#themeSource;
  }

  set themeSource(theme: ThemePreference) {
    if (theme === this.#themeSource) return;
    this.#themeSource = theme;
    this.#update();
  }

  /** What the user's desktop prefers, where it says so. */
  set systemScheme(scheme: ColorScheme | undefined) {
    if (scheme === this.#systemScheme) return;
    this.#systemScheme = scheme;
    if (this.#themeSource === 'system') this.#update();
  }

  get shouldUseDarkColors(): boolean {
    return this.#scheme === 'dark';
  }

  onUpdated(listener: () => void): Disposer {
    return this.#updated.add(listener);
  }

  /** Gives a new window its theme. */
  async adopt(session: DevToolsSession): Promise<void> {
    this.#sessions.add(session);
    await this.#apply(session);
  }

  get #scheme(): ColorScheme | undefined {
    return this.#themeSource === 'system' ? this.#systemScheme : this.#themeSource;
  }

  #update(): void {
    for (const session of this.#sessions) void this.#apply(session);
    this.#updated.emit();
  }

  /** Chromium doesn't always hear of the desktop's wish itself, and windows and pages are to agree. */
  async #apply(session: DevToolsSession): Promise<void> {
    const features = this.#scheme ? [{ name: 'prefers-color-scheme', value: this.#scheme }] : [];
    // Only a window that has gone refuses.
    await session.send('Emulation.setEmulatedMedia', { features }).catch(() => this.#sessions.delete(session));
  }
}
