import { Generation } from '../../common/concurrency/generation.ts';
import * as backend from '../../platform/native/backend.ts';

/**
 * The native overlays that lead the user through the privacy settings: a guide that points at the application there,
 * and cards that are drawn over places of a page. Of each only the newest can do anything.
 */

const PANELS = ['accessibility', 'screen-recording', 'full-disk-access'] as const;
export type PermissionPanel = (typeof PANELS)[number];

export interface ScreenFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface PermissionGuideOptions {
  readonly panel: PermissionPanel;
  readonly appPath: string;
  readonly appName: string;
  readonly title: string;
  /** Where the guide starts, from the bottom left of the primary display. */
  readonly sourceFrame?: ScreenFrame;
}

export interface PermissionGuideEvent {
  readonly kind: 'ready' | 'dismissed';
}

const guides = new Generation();

export const permissionGuideSupported = (): boolean => backend.permissionGuideSupported();

export function startPermissionGuide(
  { panel, appPath, appName, title, sourceFrame }: PermissionGuideOptions,
  onEvent: (event: PermissionGuideEvent) => void,
): { stop(): void } {
  const isNewest = guides.next();
  let hasEnded = false;
  const isLive = () => !hasEnded && isNewest();
  backend.startPermissionGuide(panel, appPath, appName, title, sourceFrame ?? null, (failure, event) => {
    if (!isLive() || failure || !event) return;
    const { kind } = event;
    if (kind !== 'ready' && kind !== 'dismissed') return;
    hasEnded = kind === 'dismissed';
    onEvent({ kind });
  });
  return {
    stop() {
      if (!isLive()) return;
      hasEnded = true;
      backend.stopPermissionGuide();
    },
  };
}

export interface PermissionCard {
  readonly panel: PermissionPanel;
  readonly title: string;
  readonly detail: string;
  readonly actionLabel: string;
  readonly grantedLabel: string;
  /** A PNG file. */
  readonly icon: Uint8Array;
  readonly granted: boolean;
  /** Where the card lies in the page. */
  readonly slot: ScreenFrame;
}

export interface PermissionCardEvent {
  readonly kind: 'action' | 'undocked' | 'docked';
  readonly panel: PermissionPanel;
}

export interface PermissionCards {
  update(state: {
    readonly cards: readonly PermissionCard[];
    readonly visible: boolean;
    readonly interactive: boolean;
    readonly fadeMs: number;
  }): void;
  detach(fadeMs: number): void;
}

const attachments = new Generation();

const isCardEvent = (event: backend.NativePanelEvent): event is PermissionCardEvent =>
  ['action', 'undocked', 'docked'].includes(event.kind) && PANELS.some((panel) => panel === event.panel);

export function attachPermissionCards(windowHandle: unknown, onEvent: (event: PermissionCardEvent) => void): PermissionCards {
  const isNewest = attachments.next();
  let isDetached = false;
  const isLive = () => !isDetached && isNewest();
  backend.attachPermissionCards(windowHandle, (failure, event) => {
    if (isLive() && !failure && event && isCardEvent(event)) onEvent(event);
  });
  return {
    update({ cards, visible, interactive, fadeMs }) {
      if (!isLive()) return;
      const flat = cards.map(({ slot: { x, y, width, height }, ...card }) => ({ ...card, x, y, width, height }));
      backend.updatePermissionCards(flat, visible, interactive, fadeMs);
    },
    detach(fadeMs) {
      if (!isLive()) return;
      isDetached = true;
      backend.detachPermissionCards(fadeMs);
    },
  };
}
