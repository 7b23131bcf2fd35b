import { randomUUID } from 'node:crypto';
import { extname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { GROWING_DELAYS_MS } from '../../common/concurrency/retry.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { derivedTitleOf } from '../../common/derived-title.ts';
import { createLogger } from '../../common/logger.ts';
import { type CreateQuickCaptureRequest, TimelineCapture } from '../../common/services/timeline.ts';
import { WAV_HEADER_BYTES } from '../../common/wav.ts';
import type { Broker } from '../broker.ts';
import type { Chat } from '../chat/chats.ts';
import type { Files, StoredFile } from '../files/files.ts';
import { shorten } from '../language/wording.ts';
import type { Session } from '../listening/sessions.ts';
import { captureIn } from './capture-texts.ts';
import type { Listening, Timelines } from './timelines.ts';

const logger = createLogger('service');

const CREATED_TYPES = ['highlight', 'note'];
const UPLOADED_TYPES = ['photo', 'video', 'file', 'recording'];

/** Where the files of captures come from, among all files. */
const SOURCE = 'captures';

const SUMMARY_LENGTH = 600;
const TITLE_LENGTH = 40;
/** A long clip is recognised in parts, until there is enough for a summary. */
const CLIP_PART_BYTES = 2 * 60 * 32_000;

export interface CapturesOptions {
  readonly broker: Broker;
  readonly timelines: Timelines;
  readonly files: Files;
  /** The sentence that was being spoken so many milliseconds after the listening had begun. */
  readonly sentenceAt: (listening: number, milliseconds: number) => string | Promise<string>;
  /** What somebody's sentence is about, in a few words; empty where it names nothing. */
  readonly topicOf: (sentence: string) => Promise<string>;
  /** What is heard in a clip. */
  readonly recognise: (account: number, pcm: Uint8Array) => Promise<string>;
  /** A test switch: milliseconds before a capture is looked at. */
  readonly delay?: () => number | undefined;
}

/** A file whose bytes have come already, in parts. */
export interface Upload {
  readonly upload: string;
  readonly size: number;
  readonly captureType: string;
  readonly fileName: string;
}

/** Why a capture was refused, in words for the user. */
export class CaptureRefusal extends Error {}

/**
 * What users add to a listening. A capture is a row of its timeline, and its bytes are a file. It is there at once, and
 * "processing" until its summary is found out.
 */
export class Captures {
  readonly #options: CapturesOptions;
  /** Clips take long, and live speech goes before them. */
  readonly #clips = new SerialQueue();
  readonly #uploads = new SerialQueue();

  constructor(options: CapturesOptions) {
    this.#options = options;
    for (const { listening, item } of options.timelines.unfinished('capture')) void this.#finish(listening, item.id);
  }

  create(session: Session, request: CreateQuickCaptureRequest): TimelineCapture {
    const { captureType, text, title, resourceId, markerMs, highlightedAtMs, rangeStartMs = 0, rangeEndMs = 0 } = request;
    if (!CREATED_TYPES.includes(captureType)) throw new CaptureRefusal('there is no such kind of capture');
    const file = resourceId ? this.#options.files.find(session.account, resourceId) : undefined;
    if (resourceId && !file) throw new CaptureRefusal('there is no such file');
    if (captureType === 'note' && !file && !text.trim() && !title.trim()) throw new CaptureRefusal('the note is empty');
    const moment = markerMs ?? momentOf(session, highlightedAtMs);
    // A note keeps its moment while it is written: a page that got no answer saves the same note again, perhaps with other words.
    const noteId = captureType === 'note' && highlightedAtMs ? `note-${highlightedAtMs}` : undefined;
    const noted = noteId && captureIn(this.#options.timelines.find(session, noteId));
    if (noted) return this.#change(session, noted, { text, title: title.trim() || derivedTitleOf(text) });
    // A page that got no answer marks the same moment again.
    const isSame = (known: TimelineCapture) =>
      known.captureType === captureType && known.markerMs === moment && known.rangeStartMs === rangeStartMs && known.text === text;
    const marked = captureType === 'highlight' && highlightedAtMs ? this.list(session).find(isSame) : undefined;
    if (marked) return marked;
    return this.#add(session, noteId ?? randomUUID(), {
      captureType,
      text,
      title: title.trim() || derivedTitleOf(text),
      markerMs: moment,
      rangeStartMs,
      rangeEndMs,
      resourceId,
      fileType: file?.type,
    });
  }

  /** Makes an uploaded file a capture. A page that got no answer asks again, perhaps too early, and gets the same capture. */
  upload(session: Session, upload: Upload): Promise<TimelineCapture> {
    return this.#uploads.run(() => this.#store(session, upload));
  }

  /** The newest first. */
  list(listening: Listening): TimelineCapture[] {
    return this.#options.timelines
      .rows(listening, { objectType: 'capture' })
      .reverse()
      .flatMap((item) => captureIn(item) ?? []);
  }

  /** Leaves no file of a chat that was deleted. */
  deleteFiles({ id, account }: Chat): void {
    this.#options.files.deleteOf(account, SOURCE, String(id));
  }

  async #store(session: Session, { upload, size, captureType, fileName }: Upload): Promise<TimelineCapture> {
    const { timelines, files } = this.#options;
    if (!UPLOADED_TYPES.includes(captureType)) throw new CaptureRefusal('there is no such kind of capture');
    const made = captureIn(timelines.find(session, upload));
    if (made) return made;
    if (size === 0) throw new CaptureRefusal('the file is empty');
    const fileType = extname(fileName).slice(1).toLowerCase();
    const fields = { name: fileName, type: fileType, source: SOURCE, source_id: String(session.chat), tag: '' };
    let capture = TimelineCapture.create();
    await files.finish(session.account, upload, size, fields, (resourceId) => {
      capture = this.#add(session, upload, { captureType, title: fileName, markerMs: momentOf(session), resourceId, fileType });
    });
    return capture;
  }

  #add(session: Session, captureId: string, fields: Partial<TimelineCapture>): TimelineCapture {
    const { broker } = this.#options;
    const { account, id, chat } = session;
    const capture = TimelineCapture.create({
      ...fields,
      captureId,
      status: 'processing',
      createdAt: Math.floor(Date.now() / 1000),
      chatId: String(chat),
      listeningId: String(id),
    });
    const { captureType, chatId, text } = capture;
    broker.commit(() => {
      this.#put(session, capture);
      broker.emit(account, 'capture', 'created', captureId, { chatId, captureId, captureType, text });
      broker.afterCommit(() => void this.#finish(session, captureId));
    });
    return capture;
  }

  #put(listening: Listening, capture: TimelineCapture): void {
    this.#options.timelines.put(listening, {
      id: capture.captureId,
      objectType: 'capture',
      objectId: capture.captureId,
      actorType: 'user',
      actorId: String(listening.account),
      title: capture.title,
      isLoading: capture.status === 'processing',
      detail: { $case: 'capture', capture },
    });
  }

  /** Finds out the summary. One that can't be had stays empty, and keeps nobody from opening the capture. */
  async #finish(listening: Listening, id: string): Promise<void> {
    await sleep(this.#options.delay?.());
    let summary: string | undefined;
    let title: string | undefined;
    for (let attempt = 0; ; attempt++) {
      try {
        const capture = captureIn(this.#options.timelines.find(listening, id));
        summary ??= capture && (await this.#summaryOf(listening, capture).catch(withoutSummary));
        title ??= capture && summary ? await this.#titleOf(listening, capture, summary).catch(() => '') : '';
        return this.#settle(listening, id, { summary: summary ?? '', ...(title && { title }) });
      } catch (failure) {
        logger.warn('A capture could not be finished yet:', failure);
        await sleep(GROWING_DELAYS_MS[attempt] ?? GROWING_DELAYS_MS.at(-1), undefined, { ref: false });
      }
    }
  }

  #settle(listening: Listening, id: string, found: Partial<TimelineCapture>): void {
    // It may have been deleted meanwhile, with its chat or its account.
    const capture = captureIn(this.#options.timelines.find(listening, id));
    if (capture) this.#change(listening, capture, { ...found, status: 'ready' });
  }

  #change(listening: Listening, known: TimelineCapture, news: Partial<TimelineCapture>): TimelineCapture {
    const { broker } = this.#options;
    const capture = { ...known, ...news };
    const { chatId, captureId, captureType, listeningId } = capture;
    broker.commit(() => {
      this.#put(listening, capture);
      broker.emit(listening.account, 'capture', 'updated', captureId, { chatId, captureId, captureType, listeningId });
    });
    return capture;
  }

  /** A name for what got none from its user, so that they know it again; empty where it has one. */
  async #titleOf({ account }: Listening, { captureType, title, resourceId }: TimelineCapture, summary: string): Promise<string> {
    // The sentence itself stands below it.
    if (captureType === 'highlight' && !title) return (await this.#options.topicOf(summary)) || shorten(summary, TITLE_LENGTH);
    const isUnnamed = captureType === 'recording' && resourceId && this.#options.files.find(account, resourceId)?.name === title;
    return isUnnamed ? shorten(summary, TITLE_LENGTH) : '';
  }

  async #summaryOf({ id, account }: Listening, { captureType, markerMs, resourceId }: TimelineCapture): Promise<string> {
    const { files, sentenceAt } = this.#options;
    if (captureType === 'highlight') return toSummary(await sentenceAt(id, markerMs));
    const file = resourceId ? files.find(account, resourceId) : undefined;
    if (!file) return '';
    if (captureType === 'recording') return this.#clips.run(() => this.#hear(account, file));
    // The first lines of a web page say nothing to people.
    return file.type === 'html' ? '' : toSummary((await files.readText(account, file)) ?? '');
  }

  async #hear(account: number, file: StoredFile): Promise<string> {
    const pcm = (await this.#options.files.read(account, file)).subarray(WAV_HEADER_BYTES);
    let heard = '';
    for (let at = 0; at < pcm.length && heard.length < SUMMARY_LENGTH; at += CLIP_PART_BYTES) {
      heard += ` ${await this.#options.recognise(account, pcm.subarray(at, at + CLIP_PART_BYTES))}`;
    }
    return toSummary(heard);
  }
}

function withoutSummary(failure: Error): string {
  logger.warn(`A capture stays without a summary: ${failure.message}`);
  return '';
}

/** How many milliseconds after its start a listening was at a time; at its end for all that came later. */
function momentOf({ started_at, end_at }: Session, time = Date.now()): number {
  const end = end_at ? end_at * 1000 : Date.now();
  return Math.max(0, Math.trunc(Math.min(time, end) - started_at * 1000));
}

const toSummary = (text: string) => shorten(text.trim(), SUMMARY_LENGTH);
