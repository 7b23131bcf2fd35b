import { useEffect, useMemo } from 'react';
import { Generation } from '../../../common/concurrency/generation.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { EditProfileError, RefreshProfileError } from '../../../common/native-enumerations.ts';
import type { EditProfileResponse, RefreshProfileResponse } from '../../../common/services/user.ts';
import { Store, useStore } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { PrivacyControls } from '../controls.ts';

/** The consent lives on the server, where other devices change it, too. */
const POLL_INTERVAL_MS = 60_000;
const PRIVACY_TOAST_ID = 'settings-privacy';

type PrivacyBridge = NonNullable<typeof window.zelu>['userPrivacy'];
type State = Required<Omit<PrivacyControls, 'onSetContentReview'>>;

const UNREAD: State = { contentReviewEnabled: false, contentReviewState: 'reading', savingContentReview: false };

const failWith = (answer: Pick<RefreshProfileResponse, 'serverResult'> | undefined, text: string) =>
  notify.error(answer?.serverResult?.message || text, { id: PRIVACY_TOAST_ID });

/** One account's consent to a content review. The newest read or write counts, and a write comes before a read. */
class ContentReview extends Store<State> {
  readonly #bridge: PrivacyBridge;
  readonly #accountId: number;
  readonly #requests = new Generation();
  #isActive = false;
  #isReading = false;

  constructor(bridge: PrivacyBridge, accountId: number) {
    super(UNREAD);
    this.#bridge = bridge;
    this.#accountId = accountId;
  }

  /** Follows the server until the answered function is called. */
  readonly follow = (): (() => void) => {
    const read = () => void this.#read();
    this.#isActive = true;
    read();
    window.addEventListener('focus', read);
    const timer = setInterval(read, POLL_INTERVAL_MS);
    return () => {
      this.#isActive = false;
      this.#isReading = false;
      this.#requests.next();
      window.removeEventListener('focus', read);
      clearInterval(timer);
    };
  };

  async #read(): Promise<void> {
    if (!this.#isActive || this.#isReading || this.getSnapshot().savingContentReview) return;
    const isLatest = this.#requests.next();
    this.#isReading = true;
    const answer = await this.#bridge.refresh(this.#accountId).catch(() => undefined);
    if (!isLatest()) return;
    this.#isReading = false;
    const enabled = answer?.error === RefreshProfileError.REFRESH_PROFILE_ERROR_OK ? this.#consentIn(answer) : undefined;
    if (enabled === undefined) {
      this.#change({ contentReviewState: 'failed' });
      failWith(answer, i18n.t('settings.privacy.contentReview.readFailed'));
    } else this.#change({ contentReviewEnabled: enabled, contentReviewState: 'ready' });
  }

  readonly write = async (wanted: boolean, copyLanguage?: string): Promise<void> => {
    const { contentReviewEnabled, contentReviewState, savingContentReview } = this.getSnapshot();
    const isReady = this.#isActive && contentReviewState === 'ready' && !savingContentReview;
    if (!isReady || contentReviewEnabled === wanted || (wanted && !copyLanguage)) return;
    // What a read under way brings is older.
    const isLatest = this.#requests.next();
    this.#isReading = false;
    this.#change({ savingContentReview: true });
    const asked = wanted
      ? this.#bridge.setContentReview(this.#accountId, true, copyLanguage)
      : this.#bridge.setContentReview(this.#accountId, false);
    const answer = await asked.catch(() => undefined);
    this.#change({ savingContentReview: false });
    if (isLatest()) this.#settle(answer);
  };

  #settle(answer: EditProfileResponse | undefined): void {
    const isTaken = answer?.error === EditProfileError.EDIT_PROFILE_ERROR_OK;
    const enabled = isTaken ? this.#consentIn(answer) : undefined;
    if (enabled !== undefined) {
      this.#change({ contentReviewEnabled: enabled });
      const text = i18n.t(enabled ? 'settings.privacy.contentReview.turnedOn' : 'settings.privacy.contentReview.turnedOff');
      notify.success(answer?.serverResult?.message || text);
      return;
    }
    failWith(answer, i18n.t('errorBoundary.title'));
    const isRefused = answer && !isTaken && !answer.outcomeUnknown;
    if (isRefused) return;
    // The server may have taken it all the same.
    this.#change({ contentReviewState: 'reading' });
    void this.#read();
  }

  #consentIn({ profile }: Pick<RefreshProfileResponse, 'profile'>): boolean | undefined {
    return profile?.id === this.#accountId ? profile.privacy?.contentReview?.enabled : undefined;
  }

  #change(change: Partial<State>): void {
    this.set({ ...this.getSnapshot(), ...change });
  }
}

const NO_ACCOUNT = new Store(UNREAD);

/** Whether the makers may look at what Zelu has written for the user. */
export function useSettingsPrivacy(enabled: boolean, accountId: number | undefined): PrivacyControls {
  const bridge = window.zelu?.userPrivacy;
  const review = useMemo(
    () => (enabled && bridge && accountId !== undefined ? new ContentReview(bridge, accountId) : undefined),
    [enabled, bridge, accountId],
  );
  useEffect(() => review?.follow(), [review]);
  const state = useStore(review ?? NO_ACCOUNT);
  return review ? { ...state, onSetContentReview: (...change) => void review.write(...change) } : state;
}
