import { isAnalyticsUserId } from '../../common/analytics/user-id.ts';
import { parseRecord } from '../../common/loose-values.ts';

/** Under whose name the pages report: the user's, or that of nobody in particular. All windows share it, and it outlives them. */

const IDENTITY_KEY = 'zelu.analytics.identity';
const IDENTITY_SCHEMA_VERSION = 1;
const IDENTITY_SCHEMA_VERSION_KEY = 'zelu.analytics.identity-version';

const isAnonymousId = (value: unknown): value is string => typeof value === 'string' && /^anon_[0-9a-f-]{36}$/.test(value);

interface Identity {
  readonly anonymousId: string;
  readonly userId?: string;
}

/** Where nothing can be stored, it holds for this page. */
let current: Identity | undefined;

function keep(identity: Identity): Identity {
  current = identity;
  try {
    localStorage.setItem(IDENTITY_KEY, JSON.stringify(identity));
  } catch {}
  return identity;
}

const startAnew = () => keep({ anonymousId: `anon_${crypto.randomUUID()}` });

function readStored(): Identity | undefined {
  try {
    const { anonymousId, userId } = parseRecord(localStorage.getItem(IDENTITY_KEY) ?? '') ?? {};
    if (!isAnonymousId(anonymousId)) return undefined;
    return isAnalyticsUserId(userId) ? { anonymousId, userId } : { anonymousId };
  } catch {
    return undefined;
  }
}

function read(): Identity {
  current ??= readStored() ?? startAnew();
  return current;
}

export function distinctId(): string {
  const { anonymousId, userId = anonymousId } = read();
  return userId;
}

/** Whoever is known under an older scheme isn't any more. */
export function migratePersistedIdentityIfNeeded(): void {
  try {
    if (Number(localStorage.getItem(IDENTITY_SCHEMA_VERSION_KEY) ?? 0) >= IDENTITY_SCHEMA_VERSION) return;
    startAnew();
    localStorage.setItem(IDENTITY_SCHEMA_VERSION_KEY, String(IDENTITY_SCHEMA_VERSION));
  } catch {}
}

/** Answers whether the identity is another one now. */
export function becomeUser(userId: string): boolean {
  const { anonymousId, userId: last } = read();
  if (userId !== last) keep({ anonymousId, userId });
  return userId !== last;
}

export const becomeNobody = (): void => void startAnew();
