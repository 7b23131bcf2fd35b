import { useEffect, useState } from 'react';
import { captureRendererException } from '../../analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from '../../pushed-values.ts';

/** Whether the connection to the servers is unstable. What is recorded doesn't depend on it. */
export function useWeakNetwork(): boolean {
  const [isWeak, setWeak] = useState(false);
  useEffect(() => {
    const events = window.zelu?.events;
    if (!events) return;
    return subscribeBeforeInitialSnapshot({
      subscribe: events.onWeakNetworkChanged,
      getSnapshot: events.getWeakNetwork,
      onValue: setWeak,
      onError: (error) => captureRendererException(error, { error_origin: 'listening-weak-network' }),
    });
  }, []);
  return isWeak;
}
