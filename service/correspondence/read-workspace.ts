import { text as readAll } from 'node:stream/consumers';
import { type Entry, openPromise, type ZipFile } from 'yauzl';
import { cleanText, firstText, isRecord, type JsonRecord, parseJson, recordOf } from '../../common/loose-values.ts';
import { type AppMessage, keptText, NoArchive } from './message.ts';

/** Reads the export of a workspace: an archive with a folder for each channel, and in it a file for each day. */

/** An archive can be made to unpack to more than any disk holds. */
const MOST_BYTES = 1024 ** 3;
const DAY = /(?:^|\/)([^/]+)\/\d{4}-\d\d-\d\d\.json$/;
const ENTITIES: Readonly<Record<string, string>> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' };

interface Member {
  readonly name: string;
  /** Their e-mail address, or their id where the export leaves it out. */
  readonly key: string;
}

async function entriesOf(zip: ZipFile): Promise<Entry[]> {
  const entries: Entry[] = [];
  let size = 0;
  for await (const entry of zip.eachEntry()) {
    size += entry.uncompressedSize;
    if (size > MOST_BYTES) throw new NoArchive(true);
    if (entry.fileName.endsWith('.json')) entries.push(entry);
  }
  return entries;
}

const recordsIn = (json: string): JsonRecord[] => {
  const list = parseJson(json);
  return Array.isArray(list) ? list.filter(isRecord) : [];
};

/** "<@U1> see <https://zelu.example|this>" as people read it. */
const readMarks = (text: string, members: ReadonlyMap<string, Member>): string =>
  text
    .replace(/<([@#!]?)([^<>|]*)(?:\|([^<>]*))?>/g, (_, sign: string, target: string, label?: string) => {
      if (sign === '@') return `@${members.get(target)?.name ?? label ?? 'somebody'}`;
      return sign ? `${sign === '#' ? '#' : '@'}${label ?? target}` : (label ?? target);
    })
    .replace(/&(?:amp|lt|gt);/g, (entity) => ENTITIES[entity] ?? entity);

/** The messages of the archive at that path. Fails with `NoArchive` for another file, and for one that unpacks to too much. */
export async function* readWorkspace(path: string): AsyncGenerator<AppMessage> {
  const zip = await openPromise(path, { autoClose: false }).catch(() => {
    throw new NoArchive();
  });
  try {
    const entries = await entriesOf(zip);
    const read = async (entry: Entry | undefined) => (entry ? recordsIn(await readAll(await zip.openReadStreamPromise(entry))) : []);
    const find = (name: string) => entries.find(({ fileName }) => fileName === name || fileName.endsWith(`/${name}`));
    if (!find('users.json')) throw new NoArchive();
    const members = new Map<string, Member>();
    for (const user of await read(find('users.json'))) {
      const profile = recordOf(user.profile);
      const id = cleanText(user.id);
      const name = firstText({ ...user, ...profile }, ['real_name', 'display_name', 'name']);
      members.set(id, { name, key: cleanText(profile.email).toLowerCase() || id });
    }
    const pairs = new Map<string, readonly string[]>();
    for (const { id, members: both } of await read(find('dms.json')))
      pairs.set(cleanText(id), Array.isArray(both) ? both.map(cleanText) : []);

    for (const entry of entries) {
      const channel = DAY.exec(entry.fileName)?.[1];
      if (!channel) continue;
      const pair = pairs.get(channel);
      for (const message of await read(entry)) {
        const user = cleanText(message.user);
        const sender = members.get(user);
        const sentAt = Math.floor(Number(message.ts));
        // Who joined or left, and what programs say, was written by nobody.
        if (!sender || !Number.isFinite(sentAt) || (message.subtype && message.subtype !== 'thread_broadcast')) continue;
        const answered = pair ?? [cleanText(message.parent_user_id)];
        yield {
          ...{ sentAt, sender: sender.key, senderName: sender.name },
          place: pair ? '' : `#${channel}`,
          text: keptText(readMarks(String(message.text ?? ''), members)),
          answers: answered.flatMap((id) => (id !== user ? (members.get(id) ?? []) : [])).map(({ name, key }) => ({ name, address: key })),
        };
      }
    }
  } finally {
    zip.close();
  }
}
