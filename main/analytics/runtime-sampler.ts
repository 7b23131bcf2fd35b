import { isCaptureBusy } from '../../common/capture.ts';
import { Disposers } from '../../common/concurrency/disposers.ts';
import type { Desktop, DesktopWindow } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { CaptureSupervisor } from '../listening/capture-supervisor.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from './analytics.ts';
import { DesktopRuntimeAccumulator, type SampleReason } from './runtime-summary.ts';

const DESKTOP_RUNTIME_SAMPLE_INTERVAL_MS = 30 * 60 * 1000;

export interface RuntimeAnalyticsOptions {
  readonly desktop: Pick<Desktop, 'windows' | 'condition' | 'onConditionChanged' | 'readProcessMetrics' | 'onSuspend' | 'onResume'>;
  readonly capture: Pick<CaptureSupervisor, 'getCaptureStatus' | 'onCaptureStatusChanged'>;
  readonly mainWindow: Pick<DesktopWindow, 'on' | 'isDestroyed' | 'isVisible' | 'isMinimized'>;
  readonly sampleIntervalMs?: number;
}

export interface RuntimeAnalyticsRegistration {
  /** Ends it without a report. */
  readonly dispose: () => void;
  /** Ends it with a last report. */
  readonly flushForExit: () => void;
}

/** The one that runs. */
let activeDesktopRuntimeAnalytics: RuntimeAnalyticsRegistration | undefined;

/** Reports every half hour how Zelu was running, and what it used. */
export function startDesktopRuntimeAnalytics({
  desktop,
  capture,
  mainWindow,
  sampleIntervalMs = DESKTOP_RUNTIME_SAMPLE_INTERVAL_MS,
}: RuntimeAnalyticsOptions): RuntimeAnalyticsRegistration {
  const isShown = () => !mainWindow.isDestroyed && mainWindow.isVisible && !mainWindow.isMinimized;
  const isListening = () => isCaptureBusy(capture.getCaptureStatus().phase);
  const { condition } = desktop;
  const accumulator = new DesktopRuntimeAccumulator(
    {
      capture: (properties) => captureMainEvent(ANALYTICS_EVENTS.DESKTOP_RUNTIME_SUMMARY, properties),
      now: Date.now,
      readPageWindowCount: () => desktop.windows.length,
      readProcessMetrics: () => desktop.readProcessMetrics(),
      // The system may need a moment to say it.
      supportsBatteryStateEvents: () => desktop.condition.isOnBattery !== undefined,
      supportsIdleWakeups: platform() !== 'win32',
    },
    {
      windowVisible: isShown(),
      listeningActive: isListening(),
      onBattery: condition.isOnBattery ?? false,
      suspended: false,
      locked: condition.isLocked ?? false,
      thermalState: condition.thermalState ?? 'unknown',
    },
  );

  const followers = new Disposers();
  for (const event of ['show', 'hide', 'minimize', 'restore', 'closed'] as const) {
    followers.add(mainWindow.on(event, () => accumulator.setWindowVisible(isShown())));
  }
  followers.add(capture.onCaptureStatusChanged(() => accumulator.setListeningActive(isListening())));
  const followCondition = () => {
    const { isOnBattery = false, isLocked = false, thermalState = 'unknown' } = desktop.condition;
    accumulator.setOnBattery(isOnBattery);
    accumulator.setLocked(isLocked);
    accumulator.noteThermalState(thermalState);
  };
  followers.add(desktop.onConditionChanged(followCondition));
  followers.add(desktop.onSuspend(() => accumulator.setSuspended(true)));
  followers.add(
    desktop.onResume(() => {
      accumulator.setSuspended(false);
      followCondition();
    }),
  );
  const timer = setInterval(() => accumulator.flush('interval'), sampleIntervalMs).unref();

  const stop = (reason?: SampleReason) => {
    if (activeDesktopRuntimeAnalytics !== registration) return;
    activeDesktopRuntimeAnalytics = undefined;
    clearInterval(timer);
    followers.dispose();
    if (reason) accumulator.flush(reason);
  };
  const registration = { dispose: () => stop(), flushForExit: () => stop('app_quit') };
  activeDesktopRuntimeAnalytics?.dispose();
  activeDesktopRuntimeAnalytics = registration;
  return registration;
}

/** Reports how this run has gone, and ends the reports. */
export const flushDesktopRuntimeAnalyticsForExit = (): void => activeDesktopRuntimeAnalytics?.flushForExit();
