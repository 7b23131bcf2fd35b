import { tableSheetsFromBuffer } from '../../../common/documents/tables.ts';
import { answerWith } from './worker-answers.ts';

answerWith(({ kind, bytes }: { kind: 'csv' | 'sheet'; bytes: Uint8Array }) => tableSheetsFromBuffer(kind, bytes));
