/*
 * Keeps recent corrections by the record they belong to and applies them to copies of that
 * record's texts. `record` files a correction under a key made from its target, and the `correct…`
 * functions build the same key from a list's record to look it up. They take the overlay and the
 * time as arguments and return new objects instead of changing what they got. No timer removes old
 * entries: readers pass over expired ones, and the next `record` drops them.
 */
import type { CorrectionTarget } from '../../../common/text-correction.ts';
import { placesToReword, type Rewording, replaceAt } from '../../../common/text-places.ts';
import { AccountStore, useStore } from '../../store.ts';

/**
 * What the user has corrected a moment ago. Lists that hold older copies of a text show the correction
 * until the server's new copy has come.
 */

const CORRECTION_OVERLAY_TTL_MS = 60_000;

export interface TextReplacement extends Rewording {
  /** From this time on it is no longer applied. */
  readonly expiresAt: number;
}

/**
 * Maps a target's key to its corrections, oldest first.
 */
export type CorrectionOverlay = ReadonlyMap<string, readonly TextReplacement[]>;

/**
 * A null and a missing `recapId` give the same key: chat 7 alone is "recap:7:", and its recap "e"
 * is "recap:7:e". Writing and reading must both go through these helpers, or corrections are no
 * longer found.
 */
const recapKey = (chatId: number, recapId: string | null | undefined) => `recap:${chatId}:${recapId ?? ''}`;
const insightKey = (insightId: string) => `insight:${insightId}`;

function targetKey(target: CorrectionTarget): string {
  if (target.kind === 'listeningRecap') return recapKey(target.listeningChatId, target.recapId);
  return target.kind === 'insight' ? insightKey(target.insightId) : `resource:${target.resourceId}`;
}

export class CorrectionOverlayStore extends AccountStore<CorrectionOverlay> {
  constructor() {
    super(new Map());
  }

  /**
   * Builds a new map and new lists, so a snapshot that someone already holds doesn't change under
   * them. `now` can be passed in to make expiry predictable.
   */
  record(target: CorrectionTarget, rewording: Rewording, now = Date.now()): void {
    if (rewording.original === '' || rewording.original === rewording.corrected) return;
    // Expired corrections of all targets go here, and a key whose list has become empty goes with
    // them.
    const living = [...this.getSnapshot()]
      .map(([key, replacements]) => [key, replacements.filter(({ expiresAt }) => expiresAt > now)] as const)
      .filter(([, replacements]) => replacements.length > 0);
    const next = new Map(living);
    const key = targetKey(target);
    // Appended at the end because order matters: a later correction may have been made to text
    // that an earlier one produced.
    next.set(key, [...(next.get(key) ?? []), { ...rewording, expiresAt: now + CORRECTION_OVERLAY_TTL_MS }]);
    this.set(next);
  }
}

export const correctionOverlay = new CorrectionOverlayStore();
export const useCorrectionOverlay = (): CorrectionOverlay => useStore(correctionOverlay);

/** Applies the corrections in their order, each to what the ones before have made of the text. */
export function applyTextReplacements(text: string, replacements: readonly TextReplacement[], now: number): string {
  // Places are looked up in `result`, not in `text`, since each replacement can shift what
  // follows. With "a" to "b" and then "b" to "c", the text "a" ends as "c".
  return replacements
    .filter(({ expiresAt }) => expiresAt > now)
    .reduce(
      (result, rewording) => replaceAt(result, placesToReword(result, rewording), rewording.original.length, rewording.corrected),
      text,
    );
}

// What lists hold. Each of these answers the very record it got when there is nothing to correct.

interface HomeInsight {
  readonly id: string;
  readonly title: string;
  readonly body: string;
  readonly summary?: string | null | undefined;
}

export function correctHomeInsight<T extends HomeInsight>(insight: T, overlay: CorrectionOverlay, now: number): T {
  const replacements = overlay.get(insightKey(insight.id));
  if (!replacements) return insight;
  const correct = (text: string) => applyTextReplacements(text, replacements, now);
  const { title, body, summary } = insight;
  // A missing, null or empty summary is left as the spread copied it.
  return { ...insight, title: correct(title), body: correct(body), ...(summary && { summary: correct(summary) }) };
}

interface InsightCard {
  readonly id: string;
  readonly title: string;
  readonly summary: string;
  readonly why_now?: { readonly content: string } | null | undefined;
}

/**
 * Only the `content` of `why_now` is reworded; its other properties are copied along.
 */
export function correctInsightCard<T extends InsightCard>(card: T, overlay: CorrectionOverlay, now: number): T {
  const replacements = overlay.get(insightKey(card.id));
  if (!replacements) return card;
  const correct = (text: string) => applyTextReplacements(text, replacements, now);
  const { title, summary, why_now: whyNow } = card;
  return {
    ...card,
    title: correct(title),
    summary: correct(summary),
    ...(whyNow && { why_now: { ...whyNow, content: correct(whyNow.content) } }),
  };
}

interface RecapRecord {
  readonly listening_chat_id?: number;
  readonly recap_id?: string | null;
  readonly title: string;
  readonly summary: string;
}

export function correctRecap<T extends RecapRecord>(recap: T, overlay: CorrectionOverlay, now: number): T {
  const { listening_chat_id: chatId, recap_id: recapId, title, summary } = recap;
  // Without a chat id no key can be built, so such a record is returned untouched.
  const replacements = chatId === undefined ? undefined : overlay.get(recapKey(chatId, recapId));
  if (!replacements) return recap;
  const correct = (text: string) => applyTextReplacements(text, replacements, now);
  return { ...recap, title: correct(title), summary: correct(summary) };
}

interface AgendaDay {
  readonly events?: readonly { readonly recaps?: readonly RecapRecord[] }[];
  readonly listening_entries?: readonly { readonly recap: RecapRecord }[];
}

/**
 * Both lists and each event's `recaps` may be absent, and an absent one isn't added. With an empty
 * overlay the day itself is returned, which spares copying the nested lists.
 */
export function correctAgendaRecaps<T extends AgendaDay | null | undefined>(day: T, overlay: CorrectionOverlay, now: number): T {
  if (!day || overlay.size === 0) return day;
  const correct = (recap: RecapRecord) => correctRecap(recap, overlay, now);
  const { events, listening_entries: entries } = day;
  return {
    ...day,
    ...(events && { events: events.map((event) => ({ ...event, ...(event.recaps && { recaps: event.recaps.map(correct) }) })) }),
    ...(entries && { listening_entries: entries.map((entry) => ({ ...entry, recap: correct(entry.recap) })) }),
  };
}

interface FileItem {
  readonly insightId?: string;
  readonly listeningChatId?: number;
  readonly recapId?: string;
  readonly title: string;
  readonly summary?: string;
}

export function correctFileListItems<T extends FileItem>(files: readonly T[], overlay: CorrectionOverlay, now: number): readonly T[] {
  if (overlay.size === 0) return files;
  return files.map((file) => {
    const { insightId, listeningChatId, recapId, title, summary } = file;
    // An insight id takes precedence over a chat id. An item with neither has no key and stays as
    // it is.
    const key = insightId ? insightKey(insightId) : listeningChatId && recapKey(listeningChatId, recapId);
    // Expiry is checked before anything is copied, so an item whose corrections have all run out
    // keeps its identity.
    const replacements = key && overlay.get(key)?.filter(({ expiresAt }) => expiresAt > now);
    if (!replacements || replacements.length === 0) return file;
    const correct = (text: string) => applyTextReplacements(text, replacements, now);
    return { ...file, title: correct(title), ...(summary && { summary: correct(summary) }) };
  });
}
