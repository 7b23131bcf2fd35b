import { describeError } from '../../common/describe-error.ts';
import { flushMainAnalytics } from '../analytics/analytics.ts';
import { flushDesktopRuntimeAnalyticsForExit } from '../analytics/runtime-sampler.ts';
import { startAnewAfterEnd } from '../shell/launcher.ts';
import { claimEnding, releaseEnding } from './ending.ts';
import { writeMainLog } from './logs.ts';

/** Zelu never asks the system's keychain. */
const NO_KEYCHAIN_SWITCHES = ['--use-mock-keychain', '--password-store=basic'];
/** Arguments that the new start doesn't get: keychain switches, and what was meant for the first start alone, such as links from outside. */
const LEFT_OUT = /^(--use-mock-keychain|--password-store|--inactive$|--installed=|zelu:\/\/)/i;

export const relaunchArgs = (words: readonly string[] = process.argv.slice(2)): string[] => [
  ...words.filter((word) => !LEFT_OUT.test(word)),
  ...NO_KEYCHAIN_SWITCHES,
];

/**
 * Starts Zelu anew, without the steps of quitting. Answers false where it goes on running: when Zelu is ending already,
 * or when it can't be started again. `reason` is a short word for the log.
 */
export async function safeRelaunchApplication(reason: string, exit: () => void = () => process.exit(0)): Promise<boolean> {
  if (!claimEnding()) return false;
  writeMainLog('info', 'relaunching app', { reason });
  try {
    await startAnewAfterEnd(relaunchArgs());
    try {
      flushDesktopRuntimeAnalyticsForExit();
    } catch (failure) {
      writeMainLog('error', 'failed to flush runtime analytics', { reason, error: describeError(failure) });
    }
    await flushMainAnalytics();
    exit();
    return true;
  } catch (failure) {
    // Else Zelu would come back when the user quits it.
    await startAnewAfterEnd().catch(() => {});
    releaseEnding();
    writeMainLog('error', 'failed to relaunch app', { reason, error: describeError(failure) });
    return false;
  }
}
