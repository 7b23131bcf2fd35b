import { useEffect, useState } from 'react';
import { Generation } from '../../../common/concurrency/generation.ts';
import { isEqual } from '../../../common/equal.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { Store, useStore } from '../../store.ts';
import { fileActionErrorMessage } from '../file-action-error.ts';
import type { MediaControls, MediaState } from '../file-controls.ts';
import type { MediaDescriptor } from '../file-view.ts';
import { loadFileMediaContent } from '../preview/load-file-media.ts';
import { ObjectUrlSlot } from './object-url-slot.ts';

type Media = MediaDescriptor | undefined;

/** Loads the contents of a file, and again when they have changed. What is shown stays until there is something newer of the same file. */
export class MediaLoading extends Store<MediaState | null> {
  readonly #generation = new Generation();
  readonly #objectUrl = new ObjectUrlSlot();
  #media: Media;
  #reloadNonce = 0;
  #loadedText: { readonly revisionKey: string; readonly text: string } | undefined;
  /** The page was left while it loaded, or had something that takes much room. */
  #isLost = false;

  constructor() {
    super(null);
  }

  follow(media: Media, reloadNonce: number): void {
    const last = this.#media;
    const isReload = reloadNonce !== this.#reloadNonce;
    const isLost = this.#isLost;
    [this.#media, this.#reloadNonce, this.#isLost] = [media, reloadNonce, false];
    if (isEqual(media, last)) {
      if (isLost || (isReload && media?.autoLoad)) void this.#read();
      return;
    }
    if (media?.resourceId !== last?.resourceId || media?.kind !== last?.kind) this.#end(null);
    if (media?.autoLoad) void this.#read();
    else if (media) this.#end({ status: 'idle' });
  }

  /** Nobody sees the file any more. Its contents can take much room, so they go until somebody does. */
  rest(): void {
    this.#isLost = this.getSnapshot()?.status === 'loading' || !this.#objectUrl.isEmpty;
    this.#generation.next();
    this.#objectUrl.hold(null);
  }

  /** For the user, who sees that it begins anew: what is there may be no picture after all. */
  readonly load = (): Promise<void> => {
    if (this.#media) this.set({ status: 'loading' });
    return this.#read();
  };

  /** The whole text of that revision, if it is the one that was loaded. */
  readonly getLoadedText = (resourceId: string, revisionKey: string): string | undefined =>
    resourceId === this.#media?.resourceId && revisionKey === this.#loadedText?.revisionKey ? this.#loadedText.text : undefined;

  async #read(): Promise<void> {
    const media = this.#media;
    if (!media) return;
    const isCurrent = this.#generation.next();
    this.#loadedText = undefined;
    if (this.getSnapshot()?.status !== 'ready') this.set({ status: 'loading' });
    try {
      const { content, objectUrl } = await loadFileMediaContent(media);
      if (!isCurrent()) return void (objectUrl && URL.revokeObjectURL(objectUrl));
      this.#objectUrl.hold(objectUrl);
      if (content.kind === 'text' && !content.truncated) this.#loadedText = { revisionKey: media.revisionKey, text: content.text };
      this.set({ status: 'ready', content });
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'file-preview' });
      const message = fileActionErrorMessage(failure) ?? i18n.t('memory.files.detail.loadFailed');
      if (isCurrent()) this.#end({ status: 'error', message });
    }
  }

  #end(state: MediaState | null): void {
    this.#generation.next();
    this.#loadedText = undefined;
    this.#objectUrl.hold(null);
    this.set(state);
  }
}

/** With another `reloadNonce`, the contents are read again. */
export function useMediaPreviewControls(media: Media, reloadNonce = 0) {
  const [loading] = useState(() => new MediaLoading());
  // After each drawing: it does nothing where nothing has changed, and hears of the page's return.
  useEffect(() => loading.follow(media, reloadNonce));
  useEffect(() => () => loading.rest(), [loading]);
  const controls: MediaControls = { state: useStore(loading), onLoad: loading.load };
  return { controls, getLoadedText: loading.getLoadedText };
}
