import { useMemo } from 'react';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '../../../common/loose-values.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { fileListRevalidation } from '../../server/revalidation-options.ts';
import { firstOf, type Titles } from './reference-rows.ts';

/** What the topics and the file are called that a task refers to. */

const TOPIC_LIST_REQUEST = {};
const TOPIC_OPTIONS = { refreshInterval: 60_000 };
const FILE_OPTIONS = { revalidate: fileListRevalidation, cacheSettings: { keepPreviousData: false } };

const taskReferenceFileData = defineZeluQueryOperation('tasks.referenceFile', (file_id: string) =>
  zeluServerSdk.memory.fileDetail({ file_id }),
);

export const taskReferenceFileId = ({ file_id, artifact_id }: JsonRecord): string => firstOf(file_id, artifact_id);

export const topicTitlesOf = (answer: unknown): Titles =>
  new Map(
    listOf(recordOf(answer).topics)
      .filter(isRecord)
      .map(({ topic_id, title }) => [textOf(topic_id), textOf(title)] as const)
      .filter(([id, title]) => id && title),
  );

/** The task may name the file by any of its ids. */
export function fileTitlesOf(answer: unknown, askedId: string): Titles {
  const { title, id, file_id, resource_id, artifact_id } = recordOf(recordOf(answer).file);
  const name = textOf(title);
  const ids = name ? [askedId, id, file_id, resource_id, artifact_id].map(textOf).filter(Boolean) : [];
  return new Map(ids.map((id) => [id, name]));
}

export function useReferenceTitles(enabled: boolean, referIds: JsonRecord) {
  const fileId = taskReferenceFileId(referIds);
  const { data: topics } = useZeluQuery(
    zeluServerSdk.topic.list,
    TOPIC_LIST_REQUEST,
    zeluQueryOptions({ enabled, cacheSettings: TOPIC_OPTIONS }),
  );
  const { data: file } = useZeluQuery(
    taskReferenceFileData,
    fileId,
    // One file has several ids, and an event may name another one than the task: so each event about files counts.
    zeluQueryOptions({ enabled: enabled && fileId !== '', ...FILE_OPTIONS }),
  );
  return useMemo(() => ({ topicTitleById: topicTitlesOf(topics), fileTitleById: fileTitlesOf(file, fileId) }), [topics, file, fileId]);
}
