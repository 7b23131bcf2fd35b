import { gt, gte, lt, valid } from 'semver';
import { describeError } from '../../common/describe-error.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { UpdateCheckSource } from '../../common/release.ts';
import { COMPATIBILITY_EPOCH } from '../../common/release-feed.mjs';
import type { FoundInformation, UpdateFacility } from '../../platform/updates/facility.ts';
import { describeWriteFailure } from '../../platform/write-failure.ts';
import { ANALYTICS_EVENTS, type captureMainEvent, type captureMainException } from '../analytics/analytics.ts';
import type { InstallFailure } from '../shell/launcher.ts';
import { releaseChannelFromVersion } from '../shell/server-config.ts';
import type { RestartForUpdate } from '../shell/update-restart.ts';
import { releaseMatchesCompatibility } from './compatibility.ts';
import { type ShowMessage, UpdateDialogs } from './dialogs.ts';
import type { ReleaseOperationGate, ReleaseOperationLease } from './operation-gate.ts';
import type { PreflightResult } from './preflight.ts';

/** When Zelu looks for newer versions by itself, and what happens to those that it finds. */

const STARTUP_CHECK_DELAY_MS = 1000;
const STARTUP_RETRY_DELAY_MS = 60_000;
const STARTUP_RETRY_LIMIT = 5;
const RECURRING_CHECK_INTERVAL_MS = { production: 15 * 60_000, nightly: 6 * 60 * 60_000 };

export interface AutoUpdateDependencies {
  readonly updater: Pick<UpdateFacility, 'setFeed' | 'check' | 'download' | 'quitAndInstall' | 'on' | 'usesDevelopmentFeed'>;
  readonly platform: string;
  /** An installed build of the product. No other looks for updates by itself, or is kept from incompatible ones. */
  readonly isPackaged: boolean;
  readonly currentVersion: string;
  /** The version for which Zelu has just been started anew, if it was. */
  readonly expectedVersion?: string;
  /** Why that one couldn't be installed. */
  readonly installFailure?: InstallFailure;
  /** Whoever works in another program isn't told. */
  readonly startsUnnoticed: boolean;
  readonly operationGate: ReleaseOperationGate;
  readonly restartForUpdate: RestartForUpdate;
  /** Whether nobody would miss anything if Zelu restarted now. */
  readonly canRestartAutomatically: () => boolean;
  /** Whether the user has nothing to lose, or agrees to lose it. Without `mayAsk`, nobody is asked. */
  readonly mayDiscardEdits: (mayAsk: boolean) => Promise<boolean>;
  readonly updateFeedUrl: string | undefined;
  readonly showMessage: ShowMessage;
  readonly runPreflight: () => Promise<PreflightResult>;
  readonly logger: Pick<Console, 'info' | 'warn' | 'error' | 'debug'>;
  readonly captureEvent: typeof captureMainEvent;
  readonly captureException: typeof captureMainException;
}

type UpdateCheckResult =
  | { readonly status: 'ok' | 'busy' | 'update-in-progress' | 'incompatible-version' }
  | { readonly status: 'failed'; readonly message: string };

/** A release that takes the place of this version when Zelu ends. */
interface StagedUpdate {
  readonly version: string;
  mandatory: boolean;
}

/** Known by its identity: after each wait, another attempt may have taken its place, or none. */
interface InstallAttempt {
  restartClaimed: boolean;
  preparationSettled: boolean;
}

type InstallSource = 'menu' | 'prompt' | 'mandatory';

const OK: UpdateCheckResult = { status: 'ok' };
const isInteractiveCheck = (source: UpdateCheckSource) => source === 'menu' || source === 'settings' || source === 'debug-menu';

export class AutoUpdateController {
  readonly #dependencies: AutoUpdateDependencies;
  readonly #dialogs: UpdateDialogs;
  readonly #buildChannel: 'production' | 'nightly';
  #stagedUpdate: StagedUpdate | null = null;
  #activeLease: ReleaseOperationLease | null = null;
  #activeInstallAttempt: InstallAttempt | null = null;
  #lastBroadcastPercent: number | null = null;
  #automaticChecksStarted = false;

  constructor(dependencies: AutoUpdateDependencies) {
    const { updater, updateFeedUrl, currentVersion, showMessage } = dependencies;
    this.#dependencies = dependencies;
    this.#dialogs = new UpdateDialogs(showMessage);
    this.#buildChannel = releaseChannelFromVersion(currentVersion);
    if (updateFeedUrl) updater.setFeed(updateFeedUrlForChannel(updateFeedUrl, this.#buildChannel));
    this.#followReports();
  }

  /** Looks for newer versions from now on. */
  startAutomaticChecks(): void {
    if (this.#automaticChecksStarted) return;
    this.#automaticChecksStarted = true;
    const { isPackaged, updateFeedUrl, currentVersion, expectedVersion, logger } = this.#dependencies;
    if (expectedVersion && expectedVersion !== currentVersion) logger.error(`[auto-update] not installed: ${expectedVersion}`);
    this.#tellInstallFailure();
    if (!isPackaged && !updateFeedUrl) {
      logger.info('[auto-update] automatic checks skipped; app is not packaged and no feed override is configured');
      return;
    }
    setTimeout(() => {
      void this.#checkAtStartup(STARTUP_RETRY_LIMIT);
      setInterval(() => void this.checkForUpdates('periodic'), RECURRING_CHECK_INTERVAL_MS[this.#buildChannel]).unref();
    }, STARTUP_CHECK_DELAY_MS).unref();
  }

  /** The launcher installs when this process has ended, so only the next one can tell. */
  #tellInstallFailure(): void {
    const { installFailure, startsUnnoticed, captureException } = this.#dependencies;
    if (!installFailure) return;
    captureException(new Error(installFailure.message), { error_origin: 'auto-update', action: 'quit_and_install' });
    if (!startsUnnoticed) void this.#dialogs.notInstalled(describeWriteFailure(installFailure, installFailure.message));
  }

  async checkForUpdates(source: UpdateCheckSource = 'menu'): Promise<void> {
    await this.#runUpdateCheck(source);
  }

  /** Downloads the newest release without asking. */
  async downloadAvailableUpdate(): Promise<void> {
    await this.#runUpdateCheck('badge');
  }

  installDownloadedUpdate(): void {
    if (this.#dependencies.operationGate.getState().phase === 'downloaded') void this.#installReadyUpdate('menu');
  }

  /** Called whenever that may have become possible. */
  installMandatoryUpdateIfIdle(): void {
    if (this.#stagedUpdate?.mandatory) void this.#installReadyUpdate('mandatory');
  }

  #followReports(): void {
    const { updater, logger } = this.#dependencies;
    updater.on('checking', () => logger.info('[auto-update] checking for updates'));
    updater.on('available', (release) => logger.info(`[auto-update] update available: ${updateVersion(release)}`));
    updater.on('not-available', (release) => logger.info(`[auto-update] no update available: ${updateVersion(release)}`));
    updater.on('cancelled', (release) => logger.warn(`[auto-update] update cancelled: ${updateVersion(release)}`));
    updater.on('progress', ({ percent }) => this.#showProgress(percent));
    updater.on('downloaded', (release) => this.#takeDownload(updateVersion(release)));
    updater.on('error', (failure, message) => {
      logger.error(`[auto-update] ${message ? `${message}: ` : ''}${describeError(failure)}`);
      if (this.#activeInstallAttempt) this.#failInstallAttempt(this.#activeInstallAttempt, failure);
    });
  }

  #showProgress(reported: number): void {
    const { operationGate, logger } = this.#dependencies;
    const percent = updateProgressPercent(reported);
    const state = operationGate.getState();
    if (state.phase === 'downloading' && this.#activeLease && percent !== this.#lastBroadcastPercent) {
      this.#lastBroadcastPercent = percent;
      this.#activeLease.transition({ phase: 'downloading', version: state.version, ...(percent !== null && { percent }) });
    }
    logger.debug(`[auto-update] download progress${percent === null ? '' : `: ${percent}%`}`);
  }

  /** A check sees to its own download. */
  #takeDownload(version: string): void {
    if (this.#activeLease) return;
    const lease = this.#dependencies.operationGate.acquire({ phase: 'downloaded', version });
    if (!lease) return;
    this.#stagedUpdate = { version, mandatory: false };
    lease.release();
  }

  async #checkAtStartup(retries: number): Promise<void> {
    const { status } = await this.#runUpdateCheck('startup');
    if (status === 'failed' && retries > 0) setTimeout(() => void this.#checkAtStartup(retries - 1), STARTUP_RETRY_DELAY_MS).unref();
  }

  async #runUpdateCheck(source: UpdateCheckSource): Promise<UpdateCheckResult> {
    const { updater, operationGate, captureEvent, captureException } = this.#dependencies;
    const isInteractive = isInteractiveCheck(source);
    if (this.#activeInstallAttempt || (this.#stagedUpdate && source !== 'periodic')) {
      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_CHECK_SKIPPED, { source, reason: 'update_downloaded' });
      return { status: 'update-in-progress' };
    }
    const lease = operationGate.acquire({ phase: 'checking', source });
    if (!lease) {
      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_CHECK_SKIPPED, { source, reason: 'already_checking' });
      if (isInteractive) await this.#dialogs.alreadyChecking();
      return { status: 'busy' };
    }
    const { usesDevelopmentFeed } = updater;
    this.#activeLease = lease;
    let offered: string | undefined;
    try {
      return await this.#check(lease, source, isInteractive, (version) => {
        offered = version;
      });
    } catch (failure) {
      captureException(failure, { error_origin: 'auto-update', update_check_source: source });
      const message = describeWriteFailure(failure, describeError(failure));
      if (isInteractive) await this.#dialogs.failed(message);
      return { status: 'failed', message };
    } finally {
      updater.usesDevelopmentFeed = usesDevelopmentFeed;
      if (this.#stagedUpdate) lease.transition({ phase: 'downloaded', version: this.#stagedUpdate.version });
      lease.release();
      this.#activeLease = null;
      if (offered) void this.#offerRestart(offered);
      this.installMandatoryUpdateIfIdle();
    }
  }

  /** The check while it holds the lease. Names in `offerRestart` the version to which the user may want to restart afterwards. */
  async #check(
    lease: ReleaseOperationLease,
    source: UpdateCheckSource,
    isInteractive: boolean,
    offerRestart: (version: string) => void,
  ): Promise<UpdateCheckResult> {
    const { updater, platform, isPackaged, currentVersion, expectedVersion, updateFeedUrl, captureEvent } = this.#dependencies;
    const dialogs = isInteractive ? this.#dialogs : undefined;
    const refusal = await this.#evaluatePreflight('check', source, isInteractive);
    if (refusal) return refusal;
    if (source === 'debug-menu') updater.usesDevelopmentFeed = true;
    const build = { source, packaged: isPackaged, feed_override: !!updateFeedUrl };
    captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_CHECK_STARTED, build);
    const found = await updater.check();
    if (!found) {
      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_UNAVAILABLE, build);
      await dialogs?.unavailable(source === 'debug-menu');
      return OK;
    }
    const { information, isUpdate } = found;
    const version = updateVersion(information);
    if (isPackaged && !releaseMatchesCompatibility(version, information.compatibilityEpoch, COMPATIBILITY_EPOCH, this.#buildChannel)) {
      await dialogs?.incompatible(version);
      return { status: 'incompatible-version' };
    }
    if (!isUpdate) {
      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_NOT_AVAILABLE, { source, version });
      await dialogs?.upToDate(version);
      return OK;
    }
    captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_AVAILABLE, { source, version });
    if (platform === 'darwin' && !hasRequiredUpdateFile(information)) {
      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_DOWNLOAD_REJECTED, { source, version, reason: 'mac_zip_missing' });
      await dialogs?.feedIncomplete();
      return { status: 'failed', message: 'mac_zip_missing' };
    }
    // One that couldn't be installed would otherwise restart Zelu again and again.
    const mandatory =
      this.#buildChannel === 'production' &&
      version !== expectedVersion &&
      isMandatoryUpdate(currentVersion, version, information.minimumRequiredVersion);
    if (this.#stagedUpdate) {
      const staged = this.#stagedUpdate;
      if (staged.version === version || (valid(staged.version) && valid(version) && gt(staged.version, version))) {
        staged.mandatory = mandatory;
        return OK;
      }
      if (!mandatory) return OK;
      staged.mandatory = false;
    }
    if (dialogs && !mandatory && !(await dialogs.promptForDownload(version))) {
      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_DOWNLOAD_DEFERRED, { source, version });
      return OK;
    }
    const lateRefusal = await this.#evaluatePreflight('download', source, isInteractive);
    if (lateRefusal) return lateRefusal;

    this.#stagedUpdate = null;
    this.#lastBroadcastPercent = null;
    lease.transition({ phase: 'downloading', version });
    captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_DOWNLOAD_STARTED, { source, version });
    await updater.download();
    captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_DOWNLOAD_FINISHED, { source, version });
    this.#stagedUpdate = { version, mandatory };
    if (isInteractive && !mandatory) offerRestart(version);
    return OK;
  }

  async #offerRestart(version: string): Promise<void> {
    if (await this.#dialogs.promptForRestart(version)) await this.#installReadyUpdate('prompt', version);
  }

  /** Answers how the step ends that isn't possible here. */
  async #evaluatePreflight(
    phase: 'check' | 'download' | 'install',
    source: UpdateCheckSource,
    isInteractive: boolean,
  ): Promise<UpdateCheckResult | undefined> {
    const { runPreflight, logger, captureEvent } = this.#dependencies;
    const result = await runPreflight();
    if (result.status === 'eligible') return undefined;
    const { reason, freeBytes, minimumFreeBytes } = result;
    logger.info(`[auto-update] preflight blocked ${phase}: ${reason}`);
    const properties = { source, phase, reason, free_bytes: freeBytes, minimum_free_bytes: minimumFreeBytes };
    captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_PREFLIGHT_BLOCKED, properties);
    if (isInteractive) await this.#dialogs.blocked(result);
    return { status: 'failed', message: reason };
  }

  async #installReadyUpdate(source: InstallSource, expectedVersion?: string): Promise<void> {
    const { updater, restartForUpdate, canRestartAutomatically, mayDiscardEdits, captureEvent } = this.#dependencies;
    const staged = this.#stagedUpdate;
    const isAutomatic = source === 'mandatory';
    const isUntimely = () => isAutomatic && !canRestartAutomatically();
    if (this.#activeInstallAttempt || this.#activeLease || !staged || isUntimely()) return;
    if (expectedVersion !== undefined && expectedVersion !== staged.version) return;

    const attempt: InstallAttempt = { restartClaimed: false, preparationSettled: false };
    const isSuperseded = () => this.#activeInstallAttempt !== attempt;
    const giveUp = () => {
      this.#activeInstallAttempt = null;
    };
    this.#activeInstallAttempt = attempt;
    try {
      const refusal = await this.#evaluatePreflight('install', isAutomatic ? 'periodic' : 'menu', !isAutomatic);
      if (isSuperseded()) return;
      // The restart would take text along that the user has typed and not saved.
      const mayRestart = !refusal && !isUntimely() && (await mayDiscardEdits(!isAutomatic));
      if (isSuperseded()) return;
      if (!mayRestart || isUntimely()) return giveUp();

      captureEvent(ANALYTICS_EVENTS.AUTO_UPDATE_RESTART_REQUESTED, { source, version: staged.version });
      attempt.restartClaimed = true;
      try {
        await restartForUpdate.prepare(isAutomatic);
      } finally {
        attempt.preparationSettled = true;
        // Whoever has ended the attempt meanwhile couldn't undo what wasn't done yet.
        if (isSuperseded()) restartForUpdate.cancel();
      }
      // The user may have begun to type meanwhile.
      const isStillTimely = !isAutomatic || (canRestartAutomatically() && (await mayDiscardEdits(false)));
      if (isSuperseded()) return;
      if (!isStillTimely) {
        giveUp();
        return restartForUpdate.cancel();
      }
      await updater.quitAndInstall();
    } catch (failure) {
      this.#failInstallAttempt(attempt, failure);
    }
  }

  /** What is staged stays so. A preparation that still runs is undone as soon as it has ended. */
  #failInstallAttempt(attempt: InstallAttempt, failure: unknown): void {
    if (this.#activeInstallAttempt !== attempt) return;
    this.#activeInstallAttempt = null;
    if (attempt.restartClaimed && attempt.preparationSettled) this.#dependencies.restartForUpdate.cancel();
    this.#dependencies.captureException(failure, { error_origin: 'auto-update', action: 'quit_and_install' });
  }
}

export function updateFeedUrlForChannel(root: string, channel: 'production' | 'nightly'): string {
  return channel === 'nightly' ? new URL('nightly/', `${root.replace(/\/+$/, '')}/`).href : root;
}

const updateVersion = ({ version }: FoundInformation): string => version?.trim() || i18n.t('updates.version.unknown');

const updateProgressPercent = (percent: number): number | null =>
  Number.isFinite(percent) ? Math.min(100, Math.max(0, Math.round(percent))) : null;

/** Whether this version is too old to stay, and the found one would be new enough. */
export function isMandatoryUpdate(currentVersion: string, version: string, minimum: unknown): boolean {
  if (typeof minimum !== 'string' || !/^\d+\.\d+\.\d+$/.test(minimum)) return false;
  if (![minimum, currentVersion, version].every((text) => valid(text))) return false;
  return lt(currentVersion, minimum) && gte(version, minimum);
}

/** A Mac updates from a ZIP package only. A release that names none of its files passes. */
export function hasRequiredUpdateFile({ path, files }: { readonly path?: unknown; readonly files?: unknown }): boolean {
  const urls = [path, ...(Array.isArray(files) ? files.map((file) => file?.url) : [])].filter((url) => typeof url === 'string');
  const pathOf = (url: string) => (URL.canParse(url) ? new URL(url).pathname : url.replace(/[?#].*$/s, ''));
  return urls.length === 0 || urls.some((url) => pathOf(url).toLowerCase().endsWith('.zip'));
}
