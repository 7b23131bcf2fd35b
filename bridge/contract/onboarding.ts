import { later } from '../rows.ts';

export const onboarding = {
  onboarding: {
    fetchState: later.request(),
    start: later.request(),
    saveOpening: later.request(),
    extractName: later.request(),
    submitName: later.request(),
    fetchProfileOptions: later.request(),
    submitFocus: later.request(),
    confirmRoutines: later.request(),
    finish: later.request(),
    subscribeRoutines: later.request('session', 'subscriptionId'),
    /** Sends the bare text, unlike the other streams. */
    unsubscribeRoutines: later.request(),
    onRecommendation: later.push(),
  },
};
