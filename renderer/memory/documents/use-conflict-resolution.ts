import type { ParseKeys } from 'i18next';
import { useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { fileActionErrorMessage } from '../../files/file-action-error.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { DocumentConflict } from './conflict-card.tsx';

const logger = createLogger('memory-documents');

interface DisputedDocument {
  readonly rev: string;
  readonly conflicts: readonly Omit<DocumentConflict, 'resolving'>[];
}

/** What a kind of document does with the user's choice. */
export interface ConflictResolution<Document> {
  /** For logs and reports. */
  readonly name: string;
  readonly toastId: string;
  readonly failed: ParseKeys;
  readonly resolve: (id: string, accept: boolean, document: Document) => Promise<Document>;
  /** Puts the user's own version before all who show the document. */
  readonly show: (resolved: Document) => Promise<void>;
  /** The document has moved on. The user sees that when it is read again. */
  readonly isOutdated: (failure: unknown) => boolean;
  readonly readAgain: () => Promise<unknown>;
}

/** Lets the user choose between their own lines and what Zelu has found. */
export function useConflictResolution<Document extends DisputedDocument>(
  document: Document | undefined,
  { name, toastId, failed, resolve, show, isOutdated, readAgain }: ConflictResolution<Document>,
) {
  const [resolving, setResolving] = useState<ReadonlySet<string>>(new Set());
  const running = useRef(new Set<string>());

  const reportFailure = (failure: unknown) => {
    const { status, code } = failure as Partial<ZeluApiError>;
    logger.warn(`${name} resolve failed status=${status} code=${code}`);
    captureRendererException(failure, { error_origin: `${name}-resolve` });
    notify.error(i18n.t(failed), { id: toastId, description: fileActionErrorMessage(failure) });
  };
  const resolveConflict = async (id: string, accept: boolean): Promise<void> => {
    if (running.current.has(id) || !document?.conflicts.some((conflict) => conflict.id === id)) return;
    const isCurrent = currentUser();
    const mark = (change: () => void) => {
      change();
      setResolving(new Set(running.current));
    };
    mark(() => running.current.add(id));
    try {
      const resolved = await resolve(id, accept, document);
      logger.info(`${name} conflict resolved accept=${accept} rev=${resolved.rev}`);
      if (isCurrent()) await show(resolved);
    } catch (failure) {
      if (!isCurrent()) return;
      if (!isOutdated(failure)) reportFailure(failure);
      await readAgain().catch(() => {});
    } finally {
      mark(() => running.current.delete(id));
    }
  };
  return {
    conflicts: (document?.conflicts ?? []).map((conflict) => ({ ...conflict, resolving: resolving.has(conflict.id) })),
    resolveConflict: (id: string, accept: boolean) => void resolveConflict(id, accept),
  };
}
