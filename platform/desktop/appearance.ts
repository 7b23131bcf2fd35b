import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import type { Logger } from '../../common/logger.ts';
import type { ThemePreference } from '../../common/theme.ts';
import type { DevToolsSession } from './devtools.ts';

/**
 * The theme of all windows. Each `Emulation.setEmulatedMedia` replaces all that earlier ones said,
 * so nothing else may call it for an application window.
 */
export class Appearance {
  readonly #updated: Listeners<[]>;
  readonly #sessions = new Set<DevToolsSession>();
  #themeSource: ThemePreference = 'system';
  #systemIsDark = false;

  constructor(logger: Logger) {
    this.#updated = new Listeners((failure) => logger.error('A listener to the theme failed:', failure));
  }

  get themeSource(): ThemePreference {
    return this.#themeSource;
  }

  set themeSource(theme: ThemePreference) {
    if (theme === this.#themeSource) return;
    this.#themeSource = theme;
    for (const session of this.#sessions) void this.#apply(session);
    this.#updated.emit();
  }

  get shouldUseDarkColors(): boolean {
    return this.#themeSource === 'system' ? this.#systemIsDark : this.#themeSource === 'dark';
  }

  onUpdated(listener: () => void): Disposer {
    return this.#updated.add(listener);
  }

  /** Gives a new window its theme. */
  async adopt(session: DevToolsSession): Promise<void> {
    this.#sessions.add(session);
    await this.#apply(session);
  }

  async #apply(session: DevToolsSession): Promise<void> {
    const features = this.#themeSource === 'system' ? [] : [{ name: 'prefers-color-scheme', value: this.#themeSource }];
    // Only a window that has gone refuses.
    await session.send('Emulation.setEmulatedMedia', { features }).catch(() => this.#sessions.delete(session));
  }
}
