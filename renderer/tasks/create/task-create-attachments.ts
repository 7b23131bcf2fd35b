import { useEffect, useState } from 'react';
import { uploadResource } from '../../chat/composer/attachment-files.ts';
import { looksLikeImage } from '../../chat/messages/attachments.ts';
import { Store, useStore } from '../../store.ts';
import { foreignPictureUrl } from '../../ui/images/foreign-pictures.ts';
import { useLatest } from '../../use-latest.ts';

/** The files that go with a new task or to-do. Each is uploaded as soon as it is added. */

export interface TaskCreateAttachment {
  readonly localId: string;
  readonly fileName: string;
  readonly isImage: boolean;
  readonly previewUrl?: string | undefined;
  readonly status: 'uploading' | 'success' | 'failed';
  readonly resIdStr?: string;
}

/** Answers the id under which the service has stored the file. */
export type UploadAttachment = (file: File) => Promise<string>;

let files = 0;

class Attachments extends Store<readonly TaskCreateAttachment[]> {
  /** By local id, with the number of the newest attempt to upload it. */
  readonly #files = new Map<string, { readonly file: File; attempt: number }>();

  add(added: readonly File[], upload: UploadAttachment | undefined): void {
    const entries = added.map((file): TaskCreateAttachment => {
      const localId = `attachment-${++files}`;
      this.#files.set(localId, { file, attempt: 0 });
      return { localId, fileName: file.name, isImage: looksLikeImage(file.name, file.type), status: 'uploading' };
    });
    this.set([...this.getSnapshot(), ...entries]);
    for (const { localId, isImage } of entries) {
      if (isImage) void this.#addPreview(localId);
      void this.upload(localId, upload);
    }
  }

  async #addPreview(localId: string): Promise<void> {
    const { file } = this.#files.get(localId) ?? {};
    const previewUrl = file && (await foreignPictureUrl(file).catch(() => undefined));
    if (this.#files.has(localId)) this.#update(localId, { previewUrl });
    else if (previewUrl) URL.revokeObjectURL(previewUrl);
  }

  async upload(localId: string, upload: UploadAttachment | undefined): Promise<void> {
    const entry = this.#files.get(localId);
    if (!entry) return;
    const own = ++entry.attempt;
    this.#update(localId, { status: 'uploading' });
    const resIdStr = await upload?.(entry.file).catch(() => '');
    if (this.#files.get(localId)?.attempt !== own) return;
    this.#update(localId, resIdStr ? { status: 'success', resIdStr } : { status: 'failed' });
  }

  remove(localId: string): void {
    this.#files.delete(localId);
    const { previewUrl } = this.getSnapshot().find((each) => each.localId === localId) ?? {};
    if (previewUrl) URL.revokeObjectURL(previewUrl);
    this.set(this.getSnapshot().filter((each) => each.localId !== localId));
  }

  #update(localId: string, change: Partial<TaskCreateAttachment>): void {
    this.set(this.getSnapshot().map((each) => (each.localId === localId ? { ...each, ...change } : each)));
  }
}

export function useTaskCreateAttachments(upload: UploadAttachment | undefined) {
  const [store] = useState(() => new Attachments([]));
  const latest = useLatest(upload);
  const [actions] = useState(() => ({
    addFiles: (files: readonly File[]) => store.add(files, latest.current),
    removeAttachment: (localId: string) => store.remove(localId),
    retryAttachment: (localId: string) => void store.upload(localId, latest.current),
    clear() {
      for (const { localId } of store.getSnapshot()) store.remove(localId);
    },
  }));
  useEffect(() => actions.clear, [actions]);
  const attachments = useStore(store);
  return {
    ...actions,
    attachments,
    attachmentResourceIdStrs: attachments.flatMap(({ resIdStr }) => resIdStr ?? []),
    hasUploading: attachments.some(({ status }) => status === 'uploading'),
    hasFailed: attachments.some(({ status }) => status === 'failed'),
  };
}

export async function uploadTaskCreateAttachmentId(file: File): Promise<string> {
  const resType = /\.([^.]+)$/.exec(file.name)?.[1]?.toLowerCase() ?? 'other';
  const { resourceId } = await uploadResource({ blob: file, fileName: file.name, resType, resFrom: 'task', resFromId: 0 });
  return resourceId;
}
