import { renewAfterDeletions } from '../chat/renew-after-deletions.ts';
import type { ServiceContext } from '../context.ts';
import { now } from '../store.ts';
import { renewPreparation } from './prepare-meeting.ts';

/** Has the pages for meetings tell nothing of sessions that were deleted. */
export function renewPreparations(context: ServiceContext): void {
  const { preparations, routines } = context;
  renewAfterDeletions(
    context,
    () => preparations.outdated(),
    (each) => {
      const timeZone = routines.timeZoneOf(each.account) || Intl.DateTimeFormat().resolvedOptions().timeZone;
      return renewPreparation(each, { now: now(), timeZone }, context);
    },
  );
}
