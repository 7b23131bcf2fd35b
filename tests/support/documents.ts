import { utils, write } from '@e965/xlsx';
import JsZip from 'jszip';
import sharp from 'sharp';
import { encodeWav } from '../../common/wav.ts';

/** Small files of every kind that Zelu shows, as a file chooser takes them. */

export interface TestFile {
  readonly name: string;
  readonly mimeType: string;
  readonly buffer: Buffer;
}

const OFFICE = 'application/vnd.openxmlformats-officedocument';

const file = (name: string, mimeType: string, content: string | Uint8Array): TestFile => ({
  name,
  mimeType,
  buffer: typeof content === 'string' ? Buffer.from(content) : Buffer.from(content.buffer, content.byteOffset, content.byteLength),
});

async function zipped(parts: Readonly<Record<string, string>>): Promise<Buffer> {
  const zip = new JsZip();
  for (const [name, text] of Object.entries(parts)) zip.file(name, `<?xml version="1.0" encoding="UTF-8"?>${text}`);
  return zip.generateAsync({ type: 'nodebuffer' });
}

export function workbook(name: string, sheets: Readonly<Record<string, readonly (readonly unknown[])[]>>): TestFile {
  const book = utils.book_new();
  for (const [title, rows] of Object.entries(sheets)) utils.book_append_sheet(book, utils.aoa_to_sheet(rows as unknown[][]), title);
  return file(name, `${OFFICE}.spreadsheetml.sheet`, write(book, { type: 'buffer', compression: true }));
}

const RELATIONS = 'http://schemas.openxmlformats.org/package/2006/relationships';
const DOCUMENT_RELATIONS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** Paragraphs below a heading, and two links: out of the document, and to its heading. */
export async function wordDocument(name: string, heading: string, paragraphs: readonly string[], link: string): Promise<TestFile> {
  const paragraph = (text: string, style = '') => `<w:p><w:pPr>${style}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const body =
    '<w:bookmarkStart w:id="0" w:name="top"/><w:bookmarkEnd w:id="0"/>' +
    paragraph(heading, '<w:pStyle w:val="Heading1"/>') +
    paragraphs.map((text) => paragraph(text)).join('') +
    '<w:p><w:hyperlink r:id="link"><w:r><w:t>A web site</w:t></w:r></w:hyperlink></w:p>' +
    '<w:p><w:hyperlink w:anchor="top"><w:r><w:t>To the beginning</w:t></w:r></w:hyperlink></w:p>';
  const buffer = await zipped({
    '[Content_Types].xml': `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${OFFICE}.wordprocessingml.document.main+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${RELATIONS}"><Relationship Id="document" Type="${DOCUMENT_RELATIONS}/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/_rels/document.xml.rels': `<Relationships xmlns="${RELATIONS}"><Relationship Id="link" Type="${DOCUMENT_RELATIONS}/hyperlink" Target="${link}" TargetMode="External"/></Relationships>`,
    'word/document.xml': `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:r="${DOCUMENT_RELATIONS}"><w:body>${body}</w:body></w:document>`,
  });
  return file(name, `${OFFICE}.wordprocessingml.document`, buffer);
}

/** Each slide has its title first. */
export async function slideDeck(name: string, slides: readonly (readonly string[])[]): Promise<TestFile> {
  const slide = (lines: readonly string[]) =>
    `<p:sld xmlns:p="p" xmlns:a="a">${lines.map((line) => `<a:p><a:r><a:t>${line}</a:t></a:r></a:p>`).join('')}</p:sld>`;
  const parts = slides.map((lines, index) => [`ppt/slides/slide${index + 1}.xml`, slide(lines)]);
  return file(name, `${OFFICE}.presentationml.presentation`, await zipped(Object.fromEntries(parts)));
}

/** One page with a few lines. The first leads to the address. */
export function pdf(name: string, lines: string, address = 'https://example.com/'): TestFile {
  const drawn = lines.split('\n').map((line) => `(${line}) Tj 0 -30 Td`);
  const text = `BT /F1 24 Tf 72 720 Td ${drawn.join(' ')} ET`;
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>/Annots[6 0 R]>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    `<</Type/Annot/Subtype/Link/Rect[72 715 200 740]/Border[0 0 0]/A<</S/URI/URI(${address})>>>>`,
  ];
  let content = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = content.length;
    content += `${index + 1} 0 obj${object}endobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const start = content.length;
  content += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  content += `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${start}\n%%EOF`;
  return file(name, 'application/pdf', content);
}

export async function picture(name: string, width: number, height: number): Promise<TestFile> {
  const create = { width, height, channels: 3, background: 'teal' } as const;
  return file(name, 'image/png', await sharp({ create }).png().toBuffer());
}

const SOUND_RATE = 16_000;

/** A tone. */
export function recording(name: string, seconds: number): TestFile {
  const sound = Int16Array.from({ length: seconds * SOUND_RATE }, (_, index) => 8000 * Math.sin((index * 2 * Math.PI * 440) / SOUND_RATE));
  return file(name, 'audio/wav', encodeWav(new Uint8Array(sound.buffer)));
}

export const text = (name: string, content: string | Uint8Array): TestFile => file(name, 'text/plain', content);
