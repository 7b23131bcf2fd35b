import type { HomeAnchor, HomeArtifact, HomeDeliveryAnswer, HomeResolvedArtifact } from '../../common/home-feed.ts';
import type { StoredFile } from '../files/files.ts';
import { wholeText } from '../language/write-markdown.ts';
import { summaryOf } from '../tasks/describe-task.ts';
import { titleOfTask } from '../tasks/tasks.ts';
import type { DeliveryContent } from './content.ts';
import { placeOf } from './heard.ts';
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

async function tell(
  account: number,
  content: DeliveryContent,
  sources: HomeSources,
): Promise<Omit<HomeDeliveryAnswer, 'resolved_artifact'>> {
  if (content.kind === 'task') {
    const file = sources.files.find(account, content.task.resource);
    return { title: titleOfTask(content.task), body: summaryOf(content.task), artifacts: file ? [toFileArtifact(file)] : [] };
  }
  const { title, rest, text, file, artifacts, output, chat: chat_id } = content.result;
  // What is long stands in the file, and its message says no more than that.
  const body = (file && (await textOf(account, file, sources))) ?? (rest || (artifacts.length > 0 ? '' : text));
  const place = placeOf(output, sources);
  return { title, body, artifacts, chat_id, message_id: output.message, ...(place && { listening_navigation: place }) };
}

export async function readDelivery(
  account: number,
  content: DeliveryContent,
  anchor: HomeAnchor | undefined,
  sources: HomeSources,
): Promise<HomeDeliveryAnswer> {
  const told = await tell(account, content, sources);
  return { ...told, resolved_artifact: await resolve(account, told.artifacts, anchor, sources) };
}
