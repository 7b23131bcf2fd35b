import { usePushedValue } from '../../pushed-values.ts';

/** Whether the connection to the servers is unstable. What is recorded doesn't depend on it. */
export function useWeakNetwork(): boolean {
  const events = window.zelu?.events;
  const isWeak = usePushedValue({
    subscribe: events?.onWeakNetworkChanged,
    getSnapshot: events?.getWeakNetwork,
    errorOrigin: 'listening-weak-network',
  });
  return isWeak ?? false;
}
