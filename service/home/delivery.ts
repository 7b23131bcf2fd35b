import type { HomeAnchor, HomeArtifact, HomeDeliveryAnswer, HomeResolvedArtifact } from '../../common/home-feed.ts';
import type { StoredFile } from '../files/files.ts';
import { wholeText } from '../language/write-markdown.ts';
import { summaryOf } from '../tasks/describe-task.ts';
import { titleOfTask } from '../tasks/tasks.ts';
import type { HomeContent } from './content.ts';
import { toFileArtifact } from './results.ts';
import type { HomeSources } from './source.ts';

/** A result whole, as it opens above the home page. */

async function textOf(account: number, file: StoredFile, { files }: HomeSources): Promise<string | undefined> {
  const text = await files.readText(account, file);
  return text && wholeText(file.name, text);
}

/** An artifact that an anchor names; nothing where that isn't there any more. */
async function resolve(
  account: number,
  artifacts: readonly HomeArtifact[],
  anchor: HomeAnchor | undefined,
  sources: HomeSources,
): Promise<HomeResolvedArtifact | null> {
  const artifact = anchor?.kind === 'artifact' && artifacts.find(({ artifact_id }) => artifact_id === anchor.artifact_id);
  if (!artifact) return null;
  const file = artifact.target.kind === 'resource' ? sources.files.find(account, artifact.target.resource_id) : undefined;
  return { ...artifact, body: file && (await textOf(account, file, sources)) };
}

export async function readDelivery(
  account: number,
  content: HomeContent,
  anchor: HomeAnchor | undefined,
  sources: HomeSources,
): Promise<HomeDeliveryAnswer | undefined> {
  if (content.kind === 'recap') return undefined;
  if (content.kind === 'task') {
    const { task } = content;
    const file = sources.files.find(account, task.resource);
    const artifacts = file ? [toFileArtifact(file)] : [];
    const resolved_artifact = await resolve(account, artifacts, anchor, sources);
    return { title: titleOfTask(task), body: summaryOf(task), artifacts, resolved_artifact };
  }
  const { title, rest, text, file, artifacts, output, chat: chat_id } = content.result;
  // What is long stands in the file, and its message says no more than that.
  const body = (file && (await textOf(account, file, sources))) ?? (rest || (artifacts.length > 0 ? '' : text));
  const resolved_artifact = await resolve(account, artifacts, anchor, sources);
  return { title, body, artifacts, resolved_artifact, chat_id, message_id: output.message };
}
