import { join } from 'node:path';
import * as v from 'valibot';
import { failure } from '../../common/bridge-result.ts';
import type { TextCorrection } from '../../common/text-correction.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { downloadsDirectory } from '../../platform/desktop/folders.ts';
import { writeUserFileAtomic } from '../../platform/user-file.ts';
import { describeWriteFailure } from '../../platform/write-failure.ts';
import { captureMainException } from '../analytics/analytics.ts';
import { answerRequest } from '../bridge/answers.ts';
import { nonEmptyString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { toCorrectionAnswer, toCorrectTextRequest } from './corrections.ts';
import { FALLBACK_FILE_NAME, toCsvFileName } from './export.ts';

const MAX_CSV_BYTES = 4 * 1024 * 1024;

const CsvExport = v.object({
  csv: v.pipe(nonEmptyString, v.maxBytes(MAX_CSV_BYTES)),
  defaultFileName: v.fallback(v.string(), FALLBACK_FILE_NAME),
});

/** The pages' requests for the user's terms: corrections that bring one, and the file that holds them all. */
export function registerDictionaryIpc(
  requests: RequestRegistry,
  { dictionary }: Pick<ZeluClient, 'dictionary'>,
  desktop: Pick<Desktop, 'showSaveDialog'>,
): void {
  answerRequest(requests, 'dictionary.correctText', async (correction: unknown) =>
    // The service judges its fields.
    toCorrectionAnswer(await dictionary.correctText(toCorrectTextRequest(correction as TextCorrection))),
  );
  answerRequest(
    requests,
    'dictionary.exportCsv',
    CsvExport,
    failure('export-failed', 'Nothing to export.'),
    async ({ csv, defaultFileName }, { window }) => {
      try {
        const path = await desktop.showSaveDialog({
          path: join(downloadsDirectory(), toCsvFileName(defaultFileName)),
          parent: window.isDestroyed ? undefined : window,
        });
        if (!path) return failure('cancelled', 'Export cancelled.');
        await writeUserFileAtomic(path, csv);
        return { ok: true, path };
      } catch (error) {
        captureMainException(error, { error_origin: 'dictionary-export' });
        return failure('export-failed', describeWriteFailure(error, 'Export failed.'));
      }
    },
  );
}
