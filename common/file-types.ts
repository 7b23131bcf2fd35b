/** What a file is, by the ending of its name. */

/** What can be shown of it. Nothing of an "unknown" one, also where its type is known: no window can draw a TIFF picture. */
export type FileKind = 'text' | 'markdown' | 'image' | 'audio' | 'video' | 'sheet' | 'slides' | 'html' | 'pdf' | 'unknown';

export interface FileType {
  readonly kind: FileKind;
  readonly mediaType: string;
  /** Only of program texts. */
  readonly language?: string;
}

const OFFICE = 'application/vnd.openxmlformats-officedocument';
const OPEN_DOCUMENT = 'application/vnd.oasis.opendocument';

/** Each with its endings, the usual one first. Some names are all ending, such as "Makefile". */
const TYPES: readonly (readonly [endings: string, kind: FileKind, mediaType: string])[] = [
  ['md markdown', 'markdown', 'text/markdown'],
  ['mdx', 'markdown', 'text/mdx'],
  ['txt text log conf cfg env properties diff patch rst adoc org tex bat ps1 srt makefile license readme', 'text', 'text/plain'],
  ['vtt', 'text', 'text/vtt'],
  ['ics', 'text', 'text/calendar'],
  ['vcf', 'text', 'text/vcard'],
  ['eml', 'text', 'message/rfc822'],
  ['jsonl ndjson', 'text', 'application/jsonl'],
  ['html htm', 'html', 'text/html'],
  ['pdf', 'pdf', 'application/pdf'],

  ['csv', 'sheet', 'text/csv'],
  ['tsv', 'sheet', 'text/tab-separated-values'],
  ['xls', 'sheet', 'application/vnd.ms-excel'],
  ['xlsx', 'sheet', `${OFFICE}.spreadsheetml.sheet`],
  ['xlsm', 'sheet', 'application/vnd.ms-excel.sheet.macroenabled.12'],
  ['xlsb', 'sheet', 'application/vnd.ms-excel.sheet.binary.macroenabled.12'],
  ['ods', 'sheet', `${OPEN_DOCUMENT}.spreadsheet`],
  ['doc', 'text', 'application/msword'],
  ['docx', 'text', `${OFFICE}.wordprocessingml.document`],
  ['rtf', 'text', 'text/rtf'],
  ['odt', 'unknown', `${OPEN_DOCUMENT}.text`],
  ['ppt', 'slides', 'application/vnd.ms-powerpoint'],
  ['pptx', 'slides', `${OFFICE}.presentationml.presentation`],
  ['key', 'slides', 'application/vnd.apple.keynote'],
  ['odp', 'unknown', `${OPEN_DOCUMENT}.presentation`],
  ['epub', 'unknown', 'application/epub+zip'],

  ['avif', 'image', 'image/avif'],
  ['bmp', 'image', 'image/bmp'],
  ['gif', 'image', 'image/gif'],
  ['ico', 'image', 'image/x-icon'],
  ['jpg jpeg', 'image', 'image/jpeg'],
  ['jxl', 'image', 'image/jxl'],
  ['png', 'image', 'image/png'],
  ['svg', 'image', 'image/svg+xml'],
  ['webp', 'image', 'image/webp'],
  ['heic', 'unknown', 'image/heic'],
  ['heif', 'unknown', 'image/heif'],
  ['jp2', 'unknown', 'image/jp2'],
  ['tif tiff', 'unknown', 'image/tiff'],

  ['aac', 'audio', 'audio/aac'],
  ['flac', 'audio', 'audio/flac'],
  ['m4a', 'audio', 'audio/mp4'],
  ['mp3', 'audio', 'audio/mpeg'],
  ['ogg oga opus', 'audio', 'audio/ogg'],
  ['wav', 'audio', 'audio/wav'],
  ['weba', 'audio', 'audio/webm'],
  ['aif aiff', 'unknown', 'audio/aiff'],
  ['amr', 'unknown', 'audio/amr'],
  ['wma', 'unknown', 'audio/x-ms-wma'],

  ['3gp', 'video', 'video/3gpp'],
  ['mp4 m4v', 'video', 'video/mp4'],
  ['mkv', 'video', 'video/x-matroska'],
  ['mov', 'video', 'video/quicktime'],
  ['webm', 'video', 'video/webm'],
  ['avi', 'unknown', 'video/x-msvideo'],
  ['flv', 'unknown', 'video/x-flv'],
  ['mpeg mpg', 'unknown', 'video/mpeg'],
  ['ogv', 'unknown', 'video/ogg'],
  ['wmv', 'unknown', 'video/x-ms-wmv'],

  ['7z', 'unknown', 'application/x-7z-compressed'],
  ['gz tgz', 'unknown', 'application/gzip'],
  ['rar', 'unknown', 'application/vnd.rar'],
  ['tar', 'unknown', 'application/x-tar'],
  ['zip', 'unknown', 'application/zip'],
];

/** Program texts, with the language in which they are coloured. */
const PROGRAMS: readonly (readonly [endings: string, language: string, mediaType?: string])[] = [
  ['bash sh zsh', 'bash'],
  ['c h', 'c'],
  ['cc cpp cxx hh hpp hxx', 'cpp'],
  ['js cjs mjs', 'javascript', 'text/javascript'],
  ['clj', 'clojure'],
  ['cs', 'csharp'],
  ['css', 'css', 'text/css'],
  ['dart', 'dart'],
  ['dockerfile', 'dockerfile'],
  ['erl', 'erlang'],
  ['ex exs', 'elixir'],
  ['fs', 'fsharp'],
  ['go', 'go'],
  ['gql graphql', 'graphql'],
  ['groovy', 'groovy'],
  ['hs', 'haskell'],
  ['ini', 'ini'],
  ['java', 'java'],
  ['jl', 'julia'],
  ['json', 'json', 'application/json'],
  ['jsx', 'jsx'],
  ['kt kts', 'kotlin'],
  ['less', 'less'],
  ['lua', 'lua'],
  ['ml', 'ocaml'],
  ['nim', 'nim'],
  ['php', 'php'],
  ['pl pm', 'perl'],
  ['py', 'python'],
  ['r', 'r'],
  ['rb', 'ruby'],
  ['rs', 'rust'],
  ['scala', 'scala'],
  ['scss', 'scss'],
  ['sol', 'solidity'],
  ['sql', 'sql'],
  ['svelte', 'svelte'],
  ['swift', 'swift'],
  ['toml', 'toml'],
  // Films end so, too, but nobody could watch them here.
  ['cts mts ts', 'typescript'],
  ['tsx', 'tsx'],
  ['vue', 'vue'],
  ['xml', 'xml', 'text/xml'],
  ['yaml yml', 'yaml'],
  ['zig', 'zig'],
];

const FILE_TYPES: ReadonlyMap<string, FileType> = new Map([
  ...TYPES.flatMap(([endings, kind, mediaType]) => endings.split(' ').map((ending) => [ending, { kind, mediaType }] as const)),
  ...PROGRAMS.flatMap(([endings, language, mediaType = 'text/plain']) =>
    endings.split(' ').map((ending) => [ending, { kind: 'text', mediaType, language }] as const),
  ),
]);

const ENDINGS_OF_MEDIA_TYPES: ReadonlyMap<string, string> = new Map(
  // Of several, the last counts.
  [...FILE_TYPES].reverse().map(([ending, { mediaType }]) => [mediaType, ending]),
);

/** For an ending, with or without its dot, or a whole name. */
export const fileTypeOf = (name: string): FileType | undefined =>
  FILE_TYPES.get(
    name
      .slice(name.lastIndexOf('.') + 1)
      .trim()
      .toLowerCase(),
  );

/** The usual ending of such files, for a type in lower case. */
export const endingOfMediaType = (mediaType: string): string | undefined => ENDINGS_OF_MEDIA_TYPES.get(mediaType);

/** Documents of other programs, whose text can be read and searched, but not edited. */
export type DocumentKind = 'pdf' | 'sheet' | 'docx' | 'slides';

export function documentKindOfType({ kind, mediaType }: FileType): DocumentKind | undefined {
  if (kind === 'pdf') return kind;
  if (kind === 'sheet') return mediaType.startsWith('text/') ? undefined : kind;
  if (!mediaType.startsWith(OFFICE)) return undefined;
  return kind === 'slides' ? kind : 'docx';
}
