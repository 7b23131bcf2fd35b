import type { KeyboardEvent, SyntheticEvent } from 'react';
import { AccountStore } from '../../store.ts';

/** The picture that the page shows large, and what makes an element open one. */

export interface ImageViewerOptions {
  readonly src?: string;
  /** A picture that the service stores. */
  readonly resourceId?: string;
  /** Its caption. */
  readonly name?: string;
}

export interface ActiveImage extends ImageViewerOptions {
  /** Tells one opening from the next, also of the same picture. */
  readonly id: number;
}

const active = new AccountStore<ActiveImage | null>(null);
let nextId = 1;

export const subscribeImageViewer = active.subscribe;
export const getActiveImage = active.getSnapshot;

export const openImageViewer = (options: ImageViewerOptions): void => active.set({ ...options, id: nextId++ });
export const closeImageViewer = (): void => active.set(null);

export function imageUrl({ src = '', resourceId }: ImageViewerOptions): string {
  return resourceId === undefined ? src : `/agent/resource/${encodeURIComponent(resourceId)}`;
}

/** Makes an element a button that opens the viewer. Inside a link, it leaves the event to the link. */
export function imageViewerTriggerProps(options: ImageViewerOptions) {
  const open = (event: SyntheticEvent<Element>) => {
    if (event.currentTarget.closest('a')) return;
    event.preventDefault();
    event.stopPropagation();
    openImageViewer(options);
  };
  return {
    role: 'button',
    tabIndex: 0,
    'data-image-viewer-trigger': 'true',
    onClick: open,
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' || event.key === ' ') open(event);
    },
  } as const;
}
