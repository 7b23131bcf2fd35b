import { useEffect, useState } from 'react';
import { Generation } from '../../../common/concurrency/generation.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { Store, useStore } from '../../store.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { AudioControls, AudioState } from '../file-controls.ts';
import type { ResourceActions } from '../file-view.ts';
import { fetchResourceMediaUrl } from '../preview/load-file-media.ts';
import { ObjectUrlSlot } from './object-url-slot.ts';

/** Loads the sound of a file when the user wants to hear it. */
class AudioLoading extends Store<AudioState | null> {
  readonly #generation = new Generation();
  readonly #objectUrl = new ObjectUrlSlot();

  constructor() {
    super(null);
  }

  async load({ resourceId }: ResourceActions): Promise<void> {
    const isCurrent = this.#generation.next();
    this.set({ status: 'loading' });
    try {
      const url = await fetchResourceMediaUrl(resourceId, 'audio');
      if (!isCurrent()) return URL.revokeObjectURL(url);
      this.#objectUrl.hold(url);
      this.set({ status: 'ready', url });
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'file-audio' });
      const message = fileActionErrorMessage(failure) ?? i18n.t('memory.files.detail.loadFailed');
      if (isCurrent()) this.set({ status: 'error', message });
    }
  }

  reset(): void {
    this.#generation.next();
    this.#objectUrl.hold(null);
    this.set(null);
  }
}

/** Sound ends with the page: nobody could stop it from elsewhere. */
export function useAudioPreviewControls(isBusy: () => boolean): AudioControls {
  const [loading] = useState(() => new AudioLoading());
  useEffect(() => () => loading.reset(), [loading]);
  return { state: useStore(loading), onLoad: (resource) => void (isBusy() || loading.load(resource)) };
}
