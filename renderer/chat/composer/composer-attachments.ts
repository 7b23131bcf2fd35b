import { Generation } from '../../../common/concurrency/generation.ts';
import { foreignPictureUrl } from '../../ui/images/foreign-pictures.ts';
import { classifyAttachment } from '../messages/attachments.ts';
import type { AudioClip } from '../runtime/chat-controls.ts';
import {
  blobFromDataUrl,
  type ComposerAttachment,
  composerAttachmentToDraft,
  normalizeAttachmentFile,
  readPersistableFileDataUrl,
  restoredAttachmentToComposer,
  uploadResource,
} from './attachment-files.ts';
import { type PersistedAttachment, persistMainChatAttachments } from './stored-drafts.ts';

export const MAX_ATTACHMENTS = 9;

const CHAT_UPLOAD_RES_FROM = 'chat';

/** The word by which the service knows a kind of file: its extension. */
const resTypeFromFileName = (name: string) => normalizeResType(name.match(/\.([^./\\]+)$/)?.[1] ?? '');
const normalizeResType = (type: string) => type.trim().toLowerCase() || 'other';

/** What of the files can be taken up again later. */
const toPersistedAttachments = (list: readonly ComposerAttachment[]): PersistedAttachment[] =>
  list.map(composerAttachmentToDraft).filter((attachment) => attachment !== undefined);

export interface ComposerAttachmentsOptions {
  /** Write every change to the local storage. */
  readonly persist: boolean;
  onChange(): void;
  /** The chat that the files belong to. It is created when there is none; nothing when that fails. */
  ensureChat(): Promise<number | undefined>;
}

/** The files beside the text that is being written. Each is uploaded as soon as it is added. */
export class ComposerAttachments {
  errorCopy = 'Upload failed.';
  readonly #options: ComposerAttachmentsOptions;
  #list: readonly ComposerAttachment[] = [];
  /** Outcomes of uploads from before a reset change nothing. */
  readonly #resets = new Generation();
  #isCurrent = this.#resets.next();
  readonly #previewUrls = new Set<string>();
  /** What uploads a file once more, by its id. */
  readonly #again = new Map<string, () => void>();

  constructor(options: ComposerAttachmentsOptions) {
    this.#options = options;
  }

  get list(): readonly ComposerAttachment[] {
    return this.#list;
  }

  /** Adds as many as there is place for. */
  add(files: readonly File[]): void {
    for (const file of files.slice(0, MAX_ATTACHMENTS - this.#list.length)) this.#addFile(normalizeAttachmentFile(file));
  }

  #addFile(file: File): void {
    const { name, type } = file;
    const kind = classifyAttachment(name, type);
    const localId = crypto.randomUUID();
    this.#append({
      localId,
      fileName: name || 'attachment',
      contentType: type,
      isImage: kind === 'image',
      isAudio: kind === 'audio',
      status: 'uploading',
    });
    if (kind === 'image') void this.#addPreview(localId, file);
    const upload = () => void this.#upload(localId, file, name);
    this.#again.set(localId, upload);
    upload();
    void readPersistableFileDataUrl(file).then((sourceDataUrl) => sourceDataUrl && this.#update(localId, { sourceDataUrl }));
  }

  async #addPreview(localId: string, file: File): Promise<void> {
    const previewUrl = await foreignPictureUrl(file).catch(() => undefined);
    if (!previewUrl) return;
    this.#previewUrls.add(previewUrl);
    this.#update(localId, { previewUrl });
    // The file may have gone meanwhile.
    this.#releaseUnused();
  }

  addClip(createClip: () => AudioClip): void {
    if (this.#list.length >= MAX_ATTACHMENTS) return;
    const localId = crypto.randomUUID();
    const upload = ({ fileName, contentType, bytes, resType }: AudioClip) =>
      void this.#upload(localId, new Blob([bytes], { type: contentType }), fileName, resType);
    const clip = createClip();
    const { fileName, contentType } = clip;
    this.#append({ localId, fileName, contentType, isImage: false, isAudio: true, status: 'uploading' });
    this.#again.set(localId, () => {
      const next = createClip();
      this.#update(localId, { fileName: next.fileName });
      upload(next);
    });
    upload(clip);
  }

  /** Of a file from before a reload, the bytes may no longer be here. */
  retry(localId: string): void {
    const upload = this.#again.get(localId);
    if (!upload) return;
    this.#update(localId, { status: 'uploading', errorMessage: undefined, resIdStr: undefined });
    upload();
  }

  remove(localId: string): void {
    this.#set(this.#list.filter((attachment) => attachment.localId !== localId));
  }

  removeAll(localIds: readonly string[]): void {
    if (localIds.length > 0) this.#set(this.#list.filter(({ localId }) => !localIds.includes(localId)));
  }

  clear(): void {
    if (this.#list.length > 0) this.#set([]);
  }

  /** Takes up what a reload, or a page that was closed, has interrupted. */
  restore(attachments: readonly PersistedAttachment[]): void {
    const list = attachments.map(restoredAttachmentToComposer);
    if (list.length === 0) return;
    this.#list = list;
    this.#options.onChange();
    for (const { localId, status, sourceDataUrl, contentType, fileName } of list) {
      if (status !== 'uploading' || !sourceDataUrl) continue;
      const blob = blobFromDataUrl(sourceDataUrl, contentType);
      if (blob) void this.#upload(localId, blob, fileName);
      else this.#fail(localId);
    }
  }

  /** Forgets all files without calling `onChange`, and leaves the storage as it is. */
  reset(): void {
    this.#isCurrent = this.#resets.next();
    this.#list = [];
    this.#again.clear();
    this.#releaseUnused();
  }

  persist(): void {
    persistMainChatAttachments(toPersistedAttachments(this.#list));
  }

  async #upload(localId: string, blob: Blob, fileName: string, resType?: string): Promise<void> {
    const isCurrent = this.#isCurrent;
    try {
      const chatId = await this.#options.ensureChat();
      if (!isCurrent()) return;
      if (chatId === undefined) return this.#fail(localId);
      const { resourceId, resUrl } = await uploadResource({
        blob,
        fileName,
        resType: resType ? normalizeResType(resType) : resTypeFromFileName(fileName),
        resFrom: CHAT_UPLOAD_RES_FROM,
        resFromId: chatId,
      });
      if (isCurrent()) this.#update(localId, { status: 'success', resIdStr: resourceId, resUrl });
    } catch {
      if (isCurrent()) this.#fail(localId);
    }
  }

  #fail(localId: string): void {
    this.#update(localId, { status: 'error', errorMessage: this.errorCopy });
  }

  #append(attachment: ComposerAttachment): void {
    this.#set([...this.#list, attachment]);
  }

  #update(localId: string, change: Partial<ComposerAttachment>): void {
    if (this.#list.some((attachment) => attachment.localId === localId))
      this.#set(this.#list.map((attachment) => (attachment.localId === localId ? { ...attachment, ...change } : attachment)));
  }

  #set(list: readonly ComposerAttachment[]): void {
    this.#list = list;
    for (const localId of this.#again.keys()) if (!list.some((attachment) => attachment.localId === localId)) this.#again.delete(localId);
    this.#releaseUnused();
    if (this.#options.persist) this.persist();
    this.#options.onChange();
  }

  #releaseUnused(): void {
    for (const url of this.#previewUrls) {
      if (this.#list.some(({ previewUrl }) => previewUrl === url)) continue;
      URL.revokeObjectURL(url);
      this.#previewUrls.delete(url);
    }
  }
}
