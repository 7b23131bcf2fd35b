import { decodeHTML } from 'entities';

/** What stands in these is no text. */
const UNSEEN = ['script', 'style', 'template'];
/** Text goes on where others begin and end. */
const BLOCK =
  /^\/?(?:address|article|aside|blockquote|body|d[dlt]|div|figure|footer|h[1-6]|head|header|hr|li|main|nav|ol|p|pre|section|table|title|tr|ul)$/;
const CELL = /^\/t[dh]$/;

/** What a page says, for searches. It looks at nothing twice, so that no page takes long. */
export function textOfHtml(html: string): string {
  const [start = '', ...tags] = html.split(/<(?=[a-z/!?])/i);
  const parts = [start];
  /** What ends a part that isn't seen: a tag, or the sign of a comment. */
  let end = '';
  for (const tag of tags) {
    const name = /^\/?[a-z][a-z\d]*/i.exec(tag)?.[0].toLowerCase() ?? '';
    if (!end && tag.startsWith('!--')) end = '-->';
    else if (!end && UNSEEN.includes(name)) end = `/${name}`;
    const close = end === '-->' ? end : '>';
    const at = tag.indexOf(close);
    if (at < 0 || (end && end !== close && end !== name)) continue;
    end = '';
    if (name === 'br') parts.push('\n');
    else if (BLOCK.test(name)) parts.push('\n\n');
    else if (CELL.test(name)) parts.push('\t');
    parts.push(tag.slice(at + close.length).replace(/\s+/g, ' '));
  }
  return decodeHTML(parts.join('')).trim();
}
