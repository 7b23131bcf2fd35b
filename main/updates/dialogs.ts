import { i18n } from '../../common/i18n/i18n.ts';
import { localSize } from '../../common/i18n/languages.ts';
import type { MessageOptions } from '../../platform/desktop/api.ts';
import type { PreflightBlock, PreflightReason } from './preflight.ts';

/** What the user is told and asked about updates, in the desktop's own messages. */

export type ShowMessage = (message: MessageOptions) => Promise<number>;

/** The name that each block has among the texts. */
const BLOCKS = {
  mac_app_translocated: 'translocated',
  mac_running_from_dmg: 'runningFromDmg',
  mac_not_in_applications: 'notInstalled',
  install_location_unwritable: 'unwritable',
  update_cache_unwritable: 'cacheUnwritable',
  install_location_low_space: 'lowDisk',
  update_cache_low_space: 'lowDisk',
  preflight_error: 'preflightError',
} as const satisfies Record<PreflightReason, string>;

type Kind = MessageOptions['type'];

export class UpdateDialogs {
  readonly #show: ShowMessage;

  constructor(show: ShowMessage) {
    this.#show = show;
  }

  alreadyChecking(): Promise<void> {
    return this.#inform('info', i18n.t('updates.alreadyChecking.title'), i18n.t('updates.alreadyChecking.detail'));
  }

  unavailable(isDebugCheck: boolean): Promise<void> {
    const detail = i18n.t(isDebugCheck ? 'updates.unavailable.debugDetail' : 'updates.unavailable.detail');
    return this.#inform('info', i18n.t('updates.unavailable.title'), detail);
  }

  incompatible(version: string): Promise<void> {
    return this.#inform('error', i18n.t('updates.incompatible.title'), i18n.t('updates.incompatible.detail', { version }));
  }

  upToDate(version: string): Promise<void> {
    return this.#inform('info', i18n.t('updates.upToDate.title'), i18n.t('updates.upToDate.detail', { version }));
  }

  feedIncomplete(): Promise<void> {
    return this.#inform('error', i18n.t('updates.blocked.macZipMissing.title'), i18n.t('updates.blocked.macZipMissing.detail'));
  }

  failed(detail: string): Promise<void> {
    return this.#inform('error', i18n.t('updates.error.title'), i18n.t('updates.error.detail', { detail }));
  }

  notInstalled(detail: string): Promise<void> {
    return this.#inform(
      'error',
      i18n.t('updates.blocked.preflightError.title'),
      i18n.t('updates.blocked.preflightError.detail', { detail }),
    );
  }

  blocked({ reason, path, detail }: PreflightBlock): Promise<void> {
    const name = BLOCKS[reason];
    const values = { path, detail, minimumSpace: localSize('1 GB', i18n.language) };
    return this.#inform('warning', i18n.t(`updates.blocked.${name}.title`), i18n.t(`updates.blocked.${name}.detail`, values));
  }

  promptForDownload(version: string): Promise<boolean> {
    const detail = i18n.t('updates.available.detail', { version });
    return this.#ask(i18n.t('updates.available.title'), detail, i18n.t('updates.available.download'));
  }

  promptForRestart(version: string): Promise<boolean> {
    const detail = i18n.t('updates.downloaded.detail', { version });
    return this.#ask(i18n.t('updates.downloaded.title'), detail, i18n.t('updates.downloaded.restart'));
  }

  async #inform(type: Kind, title: string, detail: string): Promise<void> {
    await this.#show({ type, title, detail, buttons: [i18n.t('common.ok')] });
  }

  async #ask(title: string, detail: string, yes: string): Promise<boolean> {
    return (await this.#show({ type: 'info', title, detail, buttons: [yes, i18n.t('updates.later')] })) === 0;
  }
}
