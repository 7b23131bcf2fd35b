import { Readable } from 'node:stream';
import { setTimeout } from 'node:timers/promises';
import { FileIntake } from '../../common/file-intake.ts';
import { Status } from '../../common/service.ts';
import { StatusError } from '../../common/service-host.ts';
import {
  ActivateResourceVersionResponse,
  CommitResourceEditResponse,
  DeleteResourceResponse,
  DiscardResourceEditResponse,
  FetchResourceDetailResponse,
  FetchResourceScreenshotResponse,
  FetchResourceVersionsResponse,
  RESOURCE_UPLOAD_MAX_BYTES,
  Resource,
  ResourceRecord,
  ResourceVersion,
  StartResourceEditResponse,
  UpdateResourceContentResponse,
  UploadResourceResponse,
} from '../../common/services/resource/resource.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { contentTypeOf } from './content-type.ts';
import { type Draft, Drafts } from './drafts.ts';
import type { StoredFile, StoredVersion } from './files.ts';
import { fileSharing, NO_FILE } from './share.ts';

export const toFileRecord = ({
  id,
  name,
  type,
  size,
  source,
  source_id,
  tag,
  created_at,
  updated_at,
  version,
  latest_version,
}: StoredFile) =>
  ResourceRecord.create({
    resourceId: id,
    name,
    resType: type,
    resSize: size,
    resFrom: source,
    resFromId: source_id,
    resTag: tag,
    createAt: created_at,
    updateAt: updated_at,
    activeVersion: version,
    latestVersion: latest_version,
  });

const withDraft = (record: ResourceRecord, draft: Draft | undefined): ResourceRecord =>
  draft
    ? {
        ...record,
        hasDraft: true,
        draftOwnerChatId: draft.chat ?? undefined,
        draftBaseVersion: draft.base_version,
        draftStartedAt: draft.started_at,
        draftCurrentTurnSeq: draft.turns,
        draftLatestTurnSeq: draft.turns,
      }
    : record;

const toVersionRecord = (resourceId: string, { version, size, created_at, cause, turns, chat }: StoredVersion) =>
  ResourceVersion.create({
    resourceId,
    version,
    resSize: size,
    createdAt: created_at,
    cause,
    composedFromTurns: turns,
    chatId: chat ?? undefined,
  });

/** Goes no further, for as long as anybody waits. */
async function* beginningOf(stream: Readable) {
  for await (const part of stream) {
    yield part;
    await new Promise(() => {});
  }
}

const versionsOf = ({ version, latest_version }: StoredFile) => ({ activeVersion: version, latestVersion: latest_version });
const turnsOf = ({ turns }: Draft) => ({ currentTurnSeq: turns, latestTurnSeq: turns });

const CATCH_UP_MS = 30_000;

const screenshotRefusal = (error: string) => FetchResourceScreenshotResponse.create({ error });

export function files(context: ServiceContext): void {
  const { agent, native, files, control, accountOf, store, broker } = context;
  const drafts = new Drafts({ files, store, broker });
  // The start has other things to do first.
  globalThis.setTimeout(() => void files.documents.catchUp(), CATCH_UP_MS).unref();
  native.add(FileIntake, {
    append: async ({ upload, offset, content }, { accessToken }) => {
      const account = accountOf(accessToken);
      await files.append(account, upload, offset, content);
      return {};
    },
    store: async ({ upload, size, file }, { accessToken }) => {
      const account = accountOf(accessToken);
      if (size > RESOURCE_UPLOAD_MAX_BYTES) throw new StatusError(Status.INVALID_ARGUMENTS);
      if (!file || size === 0) return UploadResourceResponse.create({ error: 'the file is empty' });
      const { fileName, resName, resType, resFrom, resFromId, resTag } = file;
      const fields = { name: resName || fileName, type: resType, source: resFrom, source_id: resFromId, tag: resTag };
      return UploadResourceResponse.create({ resourceId: await files.finish(account, upload, size, fields) });
    },
  });
  native.add(Resource, {
    ...fileSharing(context),
    fetchResourceDetail: async ({ resourceId }, { accessToken }) => {
      const account = accountOf(accessToken);
      const file = files.find(account, resourceId);
      if (!file) return FetchResourceDetailResponse.create({ error: NO_FILE });
      const record = { ...toFileRecord(file), imageMetadata: await files.pictureSize(account, file) };
      return FetchResourceDetailResponse.create({ resource: withDraft(record, drafts.find(account, resourceId)) });
    },
    deleteResource: ({ resourceId }, { accessToken }) => {
      const account = accountOf(accessToken);
      const draft = drafts.find(account, resourceId);
      const file = files.delete(account, resourceId);
      return DeleteResourceResponse.create(file ? { deleted: withDraft(toFileRecord(file), draft) } : { error: NO_FILE });
    },
    fetchResourceVersions: ({ resourceId, limit }, { accessToken }) => {
      const file = files.find(accountOf(accessToken), resourceId);
      if (!file) return FetchResourceVersionsResponse.create({ error: NO_FILE });
      const versions = files.versions(resourceId, limit).map((version) => toVersionRecord(resourceId, version));
      return FetchResourceVersionsResponse.create({ resourceId, ...versionsOf(file), versions });
    },
    activateResourceVersion: async ({ resourceId, version }, { accessToken }) => {
      const activated = await files.activate(accountOf(accessToken), resourceId, version);
      if (!activated) return ActivateResourceVersionResponse.create({ error: 'there is no such version' });
      const { previous, file } = activated;
      return ActivateResourceVersionResponse.create({ resourceId, previousActive: previous, ...versionsOf(file), resSize: file.size });
    },
    startResourceEdit: async ({ resourceId, ownerChatId }, { accessToken }) => {
      const draft = await drafts.start(accountOf(accessToken), resourceId, ownerChatId);
      if (!draft) return StartResourceEditResponse.create({ error: NO_FILE });
      return StartResourceEditResponse.create({ resourceId, baseVersion: draft.base_version, ...turnsOf(draft) });
    },
    updateResourceContent: async ({ resourceId, content }, { accessToken }) => {
      const draft = await drafts.write(accountOf(accessToken), resourceId, content);
      if (!draft) return UpdateResourceContentResponse.create({ error: NO_FILE });
      return UpdateResourceContentResponse.create({
        resourceId,
        turnSeq: draft.turns,
        ...turnsOf(draft),
        toSize: Buffer.byteLength(content),
      });
    },
    commitResourceEdit: async ({ resourceId }, { accessToken }) => {
      const committed = await drafts.commit(accountOf(accessToken), resourceId);
      if (!committed) return CommitResourceEditResponse.create({ error: 'this file has no draft' });
      const { file, turns } = committed;
      return CommitResourceEditResponse.create({
        resourceId,
        newVersion: file.version,
        ...versionsOf(file),
        composedFromTurns: turns,
        resSize: file.size,
      });
    },
    discardResourceEdit: async ({ resourceId }, { accessToken }) =>
      DiscardResourceEditResponse.create({ resourceId, discarded: await drafts.discard(accountOf(accessToken), resourceId) }),
    fetchResourceScreenshot: async ({ resourceId }, { accessToken }) => {
      const account = accountOf(accessToken);
      await setTimeout(control.get<number>('pictureDelay'));
      const file = files.find(account, resourceId);
      if (!file) return screenshotRefusal(NO_FILE);
      try {
        return FetchResourceScreenshotResponse.create({ data: await files.smallPicture(account, file), contentType: 'image/webp' });
      } catch {
        return screenshotRefusal('there is no picture of this file');
      }
    },
  });

  agent.on('GET /agent/resource/:id', async ({ account, params: { id = '' } }) => {
    const file = files.find(account, id);
    if (!file) throw new ApiFailure(NOT_FOUND, NO_FILE, { status: 404 });
    const stream = (await files.open(account, file)).createReadStream();
    return {
      stream: control.get('holdDownload') ? Readable.from(beginningOf(stream)) : stream,
      size: file.size,
      type: contentTypeOf(file),
    };
  });
}
