import { fileTypeOf } from '../../../common/file-types.ts';
import { passageOf, rowOf, sentencesOfFile } from '../../language/passage.ts';
import { sourceLine } from '../../language/source-line.ts';
import { plain } from '../../language/write-markdown.ts';
import { fileLink } from '../links.ts';
import { withOtherWords } from './search-words.ts';
import type { Search } from './searches.ts';

const LIMIT = 30;
/** "**Hotels.** Up to 120 euros", "Drinks" above its lines. */
const HEADED = /^\s*\*\*(?<head>[^*\n]{1,40})\*\*/u;
const HEADING = /^#{1,6}[ \t]+([^\n]+)\n\s*(\S.*)$/su;

export const withoutType = (fileName: string): string => fileName.replace(/\.\w+$/, '');

/** Files that come with the question are what it is about: no others are looked through. */
export const searchFiles: Search = {
  name: 'search_files',
  place: 'your files',
  find: ({ files: chosen, account, words, now, timeZone, limit = LIMIT, since }, { files }) => {
    const found = withOtherWords(words, (some) => files.texts.search(account, some, limit, chosen, since));
    const beginnings = files.texts.passages(found.map(({ fileId }) => fileId));
    return found.map(({ fileId, fileName, text, createdAt }) => {
      const [, heading = '', body = text] = HEADING.exec(text) ?? [];
      const place = `${fileLink({ id: fileId, name: fileName })}${heading && ` under “${plain(heading)}”`}`;
      return {
        text: fileTypeOf(fileName)?.kind === 'sheet' ? rowOf(body, words) : passageOf(sentencesOfFile(body.replaceAll('**', '')), words),
        subject: `${heading} ${withoutType(fileName)}`,
        source: sourceLine({ place, at: createdAt }, now, timeZone),
        createdAt,
        record: `file/${fileId}`,
        headed: `${heading} ${HEADED.exec(body)?.groups?.head ?? ''}`,
        // A letter or a price list says at its beginning what it is about.
        before: [body, beginnings.get(fileId) ?? ''],
        file: { id: fileId, name: fileName },
      };
    });
  },
};
