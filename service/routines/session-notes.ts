import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { Chat, Chats } from '../chat/chats.ts';
import { fileNameOf } from '../files/file-name.ts';
import type { Files, StoredFile } from '../files/files.ts';
import type { Session } from '../listening/sessions.ts';
import { type Output, quoteOf, type RoutineOutputs } from './outputs.ts';

const logger = createLogger('service');

/** Where these files come from, among all files. */
const SOURCE = 'routines';

interface Sources {
  readonly chats: Chats;
  readonly files: Files;
  readonly outputs: RoutineOutputs;
}

/** One Markdown file for each routine and session, with all that the routine has found in it. */
export class SessionNotes {
  readonly #sources: Sources;
  readonly #writing = new SerialQueues<string>();

  constructor(sources: Sources) {
    this.#sources = sources;
  }

  add(session: Session, routineName: string, output: Output): void {
    this.#writing
      .run(`${session.id} ${output.routine}`, () => this.#add(session, routineName, output))
      .catch((failure) => logger.error('What a routine found could not be put into its file:', failure));
  }

  /** Leaves no file of a chat that was deleted, but for those in which the user has written. */
  deleteFiles({ id, account }: Chat): void {
    const { files } = this.#sources;
    files.deleteOf(account, SOURCE, String(id), (file) => !files.isEdited(file.id));
  }

  async #add(session: Session, routineName: string, output: Output): Promise<void> {
    const { chats, files, outputs } = this.#sources;
    const { account } = session;
    const line = `- ${quoteOf(output)}\n`;
    // The user may write in it too, so lines are only added. Where they have changed it just now, the line is added to their version.
    for (let file = this.#find(session, output); file; file = this.#find(session, output)) {
      const text = await files.readText(account, file);
      // They have made it too long to be read.
      if (text === undefined) return;
      if (await files.rewrite(account, file, `${text}${text.endsWith('\n') ? '' : '\n'}${line}`)) return;
    }
    const chat = chats.find(account, session.chat);
    // It may have been deleted meanwhile, with its session.
    if (!chat || outputs.find(account, output.id)?.state !== 'told') return;
    const fields = {
      name: fileNameOf(`${routineName} – ${chat.title}`),
      type: 'md',
      source: SOURCE,
      source_id: String(session.chat),
      tag: '',
    };
    const content = Buffer.from(`# ${routineName}\n\n${chat.title}\n\n${line}`);
    await files.add(account, { ...fields, content }, (id) => outputs.addFile(session, output.routine, id));
  }

  #find({ id, account }: Session, { routine }: Output): StoredFile | undefined {
    const { files, outputs } = this.#sources;
    const note = outputs.ofListening({ id }).find((each) => each.type === 'file' && each.routine === routine);
    return note && files.find(account, note.object_id);
  }
}
