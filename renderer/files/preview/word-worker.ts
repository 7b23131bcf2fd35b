import { convertToHtml } from 'mammoth';
import { answerWith } from './worker-answers.ts';

answerWith(async ({ bytes }: { bytes: Uint8Array<ArrayBuffer> }) => (await convertToHtml({ arrayBuffer: bytes.buffer })).value);
