import { type CaptureStatus, lacksMicrophone } from '../../common/capture.ts';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { Notice } from '../events/tell-user.ts';
import type { CaptureSupervisor } from './capture-supervisor.ts';

/** What the user of a running session must know, since else they would speak to nobody. */

/** Devices that change their mode, or wake up, are away for a moment. */
const MICROPHONE_PATIENCE_MS = 2000;

type Followed = Pick<CaptureSupervisor, 'getCaptureStatus' | 'onCaptureStatusChanged' | 'onCaptureDiagnosticsChanged'>;

/** Tells of a recording that breaks off by itself, and of one that goes on without a microphone. */
export function followLostSound(supervisor: Followed, tell: (notice: Notice) => void): Disposer {
  const disposers = new Disposers();
  let last = supervisor.getCaptureStatus();
  disposers.add(
    supervisor.onCaptureStatusChanged((status) => {
      // A start that fails is answered where it was asked for.
      if (status.phase === 'error' && last.phase === 'recording') tell(breakOffNotice(status));
      last = status;
    }),
  );
  /** Stands until there is a microphone again, so that its loss is told once. */
  let loss: NodeJS.Timeout | undefined;
  const forgetLoss = () => {
    clearTimeout(loss);
    loss = undefined;
  };
  const tellLoss = () => {
    // A session that is still starting tells more of its sound soon.
    if (supervisor.getCaptureStatus().phase !== 'recording') return forgetLoss();
    tell({ title: i18n.t('settings.audioDevice.activeNone'), body: i18n.t('listening.microphoneLost.description'), tone: 'warning' });
  };
  disposers.add(
    supervisor.onCaptureDiagnosticsChanged((diagnostics) => {
      if (lacksMicrophone(diagnostics)) loss ??= setTimeout(tellLoss, MICROPHONE_PATIENCE_MS);
      else forgetLoss();
    }),
  );
  disposers.add(forgetLoss);
  return () => disposers.dispose();
}

/** The native service's own failures are those to write: it needs the disk, and nothing else that can fail. */
const breakOffNotice = ({ code }: Extract<CaptureStatus, { phase: 'error' }>): Notice => ({
  title: i18n.t('listening.brokeOff.title'),
  body: i18n.t(code.startsWith('capture_source_') ? 'listening.brokeOff.noSound' : 'listening.brokeOff.notSaved'),
  tone: 'error',
});
