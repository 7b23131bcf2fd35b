import { slidesFromPptxBuffer } from '../../../common/documents/slides.ts';
import { answerWith } from './worker-answers.ts';

answerWith(({ bytes }: { bytes: Uint8Array }) => slidesFromPptxBuffer(bytes));
