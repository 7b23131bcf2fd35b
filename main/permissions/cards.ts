import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { createLogger } from '../../common/logger.ts';
import { durationMs } from '../../common/motion.ts';
import { type CardEvent, type CardsUpdate, PERMISSION_CARD_IDS, type PermissionCardId } from '../../common/permissions.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { attachPermissionCards, PermissionCards, PermissionPanel } from '../native/permission-overlays.ts';
import { buildDirectory } from '../shell/identity.ts';
import { Frame } from './frames.ts';

const logger = createLogger('permissions');

const CARD_PANELS: Readonly<Record<PermissionCardId, PermissionPanel>> = {
  accessibility: 'accessibility',
  screenRecording: 'screen-recording',
  fullDiskAccess: 'full-disk-access',
};

const Card = v.object({
  id: v.picklist(PERMISSION_CARD_IDS),
  title: v.string(),
  detail: v.string(),
  actionLabel: v.string(),
  grantedLabel: v.string(),
  granted: v.boolean(),
  slot: Frame,
});

/** One bad card makes the whole update invalid. */
export const CardsUpdateSchema = v.object({
  cards: v.pipe(
    v.array(Card),
    v.check((cards) => new Set(cards.map(({ id }) => id)).size === cards.length),
  ),
  visible: v.boolean(),
  interactive: v.boolean(),
});

const icons = new Map<PermissionCardId, Uint8Array>();

export function permissionCardIcon(id: PermissionCardId): Uint8Array {
  const icon = icons.get(id) ?? readFileSync(join(buildDirectory, 'icons', `permission-${CARD_PANELS[id]}.png`));
  icons.set(id, icon);
  return icon;
}

export interface PermissionCardsHostOptions {
  readonly attach: typeof attachPermissionCards;
  readonly iconFor?: (id: PermissionCardId) => Uint8Array;
  readonly fadeMs?: number;
}

/** Lays the system's own cards over the places that a page leaves for them. They belong to one page at a time. */
export class PermissionCardsHost {
  readonly #attach: typeof attachPermissionCards;
  readonly #iconFor: (id: PermissionCardId) => Uint8Array;
  readonly #fadeMs: number;
  #attachment: { readonly owner: PageDocument; readonly cards: PermissionCards; readonly forget: Disposer } | undefined;

  constructor({ attach, iconFor = permissionCardIcon, fadeMs = durationMs('contentSwap') }: PermissionCardsHostOptions) {
    this.#attach = attach;
    this.#iconFor = iconFor;
    this.#fadeMs = fadeMs;
  }

  update(page: PageDocument, { cards, visible, interactive }: CardsUpdate): void {
    const attachment = this.#attachment?.owner === page ? this.#attachment.cards : this.#attachTo(page);
    const native = cards.map(({ id, ...card }) => ({ ...card, panel: CARD_PANELS[id], icon: this.#iconFor(id) }));
    attachment?.update({ cards: native, visible, interactive, fadeMs: this.#fadeMs });
  }

  /** Takes away the cards of this page; without one, those of the page that has them now. */
  clear(page = this.#attachment?.owner): void {
    if (page && this.#attachment?.owner === page) this.#detach(this.#fadeMs);
  }

  dispose(): void {
    this.#detach(0);
  }

  #attachTo(page: PageDocument): PermissionCards | undefined {
    this.clear();
    const tell = (kind: CardEvent['kind'], panel: PermissionPanel) => {
      const id = PERMISSION_CARD_IDS.find((id) => CARD_PANELS[id] === panel);
      if (id && !page.ended) page.window.push('permissions.onCardEvent', { id, kind } satisfies CardEvent);
    };
    try {
      const cards = this.#attach(page.window, ({ kind, panel }) => tell(kind, panel));
      this.#attachment = { owner: page, cards, forget: page.onEnd(() => this.clear(page)) };
      return cards;
    } catch (failure) {
      logger.error('[permission-cards] could not attach the rows', failure);
      return undefined;
    }
  }

  #detach(fadeMs: number): void {
    const attachment = this.#attachment;
    this.#attachment = undefined;
    attachment?.forget();
    attachment?.cards.detach(fadeMs);
  }
}
