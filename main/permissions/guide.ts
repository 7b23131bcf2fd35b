import { basename } from 'node:path';
import { createLogger } from '../../common/logger.ts';
import type {
  GuideAnswer,
  GuideEvent,
  OnboardingPermissionId,
  OnboardingPermissionSnapshot,
  SettingsAnswer,
} from '../../common/permissions.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { PermissionGuideEvent, PermissionGuideOptions, PermissionPanel, ScreenFrame } from '../native/permission-overlays.ts';

const logger = createLogger('permissions');

const SETTINGS = 'x-apple.systempreferences:com.apple.settings.PrivacySecurity.extension?Privacy_';

type DraggedPanel = Exclude<OnboardingPermissionId, 'systemAudio'>;

const PANEL_GUIDE_IDS: Readonly<Record<DraggedPanel, PermissionPanel>> = {
  accessibility: 'accessibility',
  screenRecording: 'screen-recording',
  fullDiskAccess: 'full-disk-access',
};

const PANEL_SETTINGS_URLS: Readonly<Record<OnboardingPermissionId, string>> = {
  accessibility: `${SETTINGS}Accessibility`,
  screenRecording: `${SETTINGS}ScreenCapture`,
  fullDiskAccess: `${SETTINGS}AllFiles`,
  systemAudio: `${SETTINGS}AudioCapture`,
};

/** So long the system's sound is recorded to make the system ask. */
const SYSTEM_AUDIO_PROMPT_DURATION_MS = 1000;

interface NativeGuide {
  stop(): void;
}

export interface PermissionGuideManagerOptions {
  /** Absent where the system has no guides. */
  readonly startGuide?: ((options: PermissionGuideOptions, onEvent: (event: PermissionGuideEvent) => void) => NativeGuide) | undefined;
  /** What the user is to drag into the list. */
  readonly dragAppPath: () => string;
  readonly titleFor: (panel: DraggedPanel, appName: string) => string;
  readonly onEvent: (event: GuideEvent) => void;
  readonly openSettings: (address: string) => Promise<SettingsAnswer>;
  readonly systemAudioPreflight: () => string;
  /** Answers whether the recording that makes the system ask has begun. */
  readonly startSystemAudioPrompt: () => boolean;
  readonly stopSystemAudioPrompt: () => void;
}

/** Leads the user through the system's settings to one permission at a time, until it is granted. */
export class PermissionGuideManager {
  readonly #options: PermissionGuideManagerOptions;
  /** The running guide. Its handle comes after its start. */
  #guide: { handle?: NativeGuide } | undefined;
  /** Stays while the user may still be in the settings, also without a guide. */
  #requestedPanel: OnboardingPermissionId | undefined;
  #promptTimer: NodeJS.Timeout | undefined;
  #isDisposed = false;

  constructor(options: PermissionGuideManagerOptions) {
    this.#options = options;
  }

  async start(panel: OnboardingPermissionId, sourceFrame?: ScreenFrame): Promise<GuideAnswer> {
    if (this.#isDisposed || platform() !== 'darwin') return { ok: false, message: 'Permission guides need macOS.' };
    this.stop();
    this.#requestedPanel = panel;
    const hasBegun = panel === 'systemAudio' ? this.#askForSystemAudio() : this.#startGuide(panel, sourceFrame);
    if (hasBegun) return { ok: true, mode: 'guide' };
    const answer = await this.#options.openSettings(PANEL_SETTINGS_URLS[panel]);
    return answer.ok ? { ok: true, mode: 'deeplink' } : answer;
  }

  /** Ends the guide when its permission is there. */
  stopIfGranted(snapshot: OnboardingPermissionSnapshot): void {
    const panel = this.#requestedPanel;
    if (!panel || !snapshot[panel]) return;
    this.stop();
    this.#options.onEvent({ panel, kind: 'ended' });
  }

  /** Without an event. */
  stop(): void {
    this.#requestedPanel = undefined;
    if (this.#promptTimer) {
      clearTimeout(this.#promptTimer);
      this.#promptTimer = undefined;
      this.#options.stopSystemAudioPrompt();
    }
    const guide = this.#guide;
    this.#guide = undefined;
    guide?.handle?.stop();
  }

  dispose(): void {
    this.#isDisposed = true;
    this.stop();
  }

  #startGuide(panel: DraggedPanel, sourceFrame: ScreenFrame | undefined): boolean {
    const { startGuide, dragAppPath, titleFor, onEvent } = this.#options;
    if (!startGuide) return false;
    const appPath = dragAppPath();
    const appName = basename(appPath, '.app');
    const guide: { handle?: NativeGuide } = {};
    this.#guide = guide;
    const options = {
      panel: PANEL_GUIDE_IDS[panel],
      appPath,
      appName,
      title: titleFor(panel, appName),
      ...(sourceFrame && { sourceFrame }),
    };
    try {
      guide.handle = startGuide(options, ({ kind }) => {
        if (this.#guide !== guide || kind !== 'dismissed') return;
        this.#guide = undefined;
        this.#requestedPanel = undefined;
        onEvent({ panel, kind });
      });
      return true;
    } catch (failure) {
      this.#guide = undefined;
      logger.warn('[permission-guide] falling back to the settings deep link', failure);
      return false;
    }
  }

  /** Only a recording makes the system ask, and it asks only once. */
  #askForSystemAudio(): boolean {
    const { systemAudioPreflight, startSystemAudioPrompt, stopSystemAudioPrompt, onEvent } = this.#options;
    if (systemAudioPreflight() !== 'notDetermined') return false;
    const end = () => onEvent({ panel: 'systemAudio', kind: 'ended' });
    if (!startSystemAudioPrompt()) {
      end();
      return true;
    }
    this.#promptTimer = setTimeout(() => {
      this.#promptTimer = undefined;
      stopSystemAudioPrompt();
      end();
    }, SYSTEM_AUDIO_PROMPT_DURATION_MS);
    return true;
  }
}
