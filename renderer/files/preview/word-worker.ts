import { docxHtmlFromBuffer } from '../../../common/documents/word.ts';
import { answerWith } from './worker-answers.ts';

answerWith(({ bytes }: { bytes: Uint8Array<ArrayBuffer> }) => docxHtmlFromBuffer(bytes));
