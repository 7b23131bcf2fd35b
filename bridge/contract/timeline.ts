import type { Unsubscribe } from '../rows.ts';
import { later } from '../rows.ts';

export const timeline = {
  timeline: {
    subscribe: later.request(),
    unsubscribe: later.request<Unsubscribe>('subscriptionId'),
    onEvent: later.push(),
    loadOlder: later.request(),
    createCapture: later.request(),
    uploadCapture: later.request(),
    fetchCaptureList: later.request(),
    fetchRows: later.request(),
  },
};
