import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import * as v from 'valibot';
import { ZipFile } from 'yazl';
import { ProtocolAnswer } from '../answers.ts';
import type { ServiceContext } from '../context.ts';

/** Whoever changes the agent raises this: installations fetch only what is newer than theirs. */
const AGENT_VERSION = '1.0.0';
const AGENT_PROGRAM = join(import.meta.dirname, 'local-agent', 'bundle.js');
const ARCHIVE_PATH = '/agent-releases/darwin-arm64.zip';

const Publication = v.object({ version: v.string(), hasWrongDigest: v.optional(v.boolean()) });

async function pack(): Promise<{ readonly bytes: Buffer; readonly sha256: string }> {
  const zip = new ZipFile();
  zip.addBuffer(await readFile(AGENT_PROGRAM), 'bundle.js');
  zip.end();
  const bytes = await buffer(zip.outputStream);
  return { bytes, sha256: createHash('sha256').update(bytes).digest('hex') };
}

/** Offers the agent that runs beside Zelu on the computers of its users. */
export function agentReleases({ api }: ServiceContext): void {
  let published: v.InferOutput<typeof Publication> = { version: AGENT_VERSION };
  let archive: ReturnType<typeof pack> | undefined;
  const packed = () => {
    archive ??= pack();
    return archive;
  };
  api
    .onPrivate('GET /agent-releases/channels/stable/latest.json', async ({ headers }) => {
      const { bytes, sha256 } = await packed();
      const release = {
        url: `http://${headers.host}${ARCHIVE_PATH}`,
        sha256: published.hasWrongDigest ? '0'.repeat(64) : sha256,
        size: bytes.length,
      };
      return new ProtocolAnswer(200, {
        schemaVersion: 1,
        channel: 'stable',
        version: published.version,
        // A build without a repository knows no commit.
        commit: /^[\da-f]{40}$/.test(BUILD_COMMIT) ? BUILD_COMMIT : '0'.repeat(40),
        platforms: { 'darwin-arm64': release },
      });
    })
    .onPrivate(`GET ${ARCHIVE_PATH}`, async () => ({ bytes: (await packed()).bytes, type: 'application/zip' }))
    .onPrivate('POST /control/agent-release', Publication, ({ body }) => {
      published = body;
    });
}
