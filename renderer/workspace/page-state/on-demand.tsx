import { type ComponentType, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SingleFlight } from '../../../common/concurrency/single-flight.ts';
import { createLogger } from '../../../common/logger.ts';
import { nextIdleTime } from '../../idle.ts';
import { Store, useStore } from '../../store.ts';
import { useDeferredLoading } from '../../ui/transitions/body-status.ts';
import { RouteState } from './route-state.tsx';

/**
 * Screens whose code comes after the page's first pictures: behind them while nothing else is to do,
 * or at once when one is opened before.
 */

const logger = createLogger('on-demand');

const screens = new Set<() => Promise<void>>();

interface Code<Props> {
  readonly Screen?: ComponentType<Props>;
  readonly hasFailed?: boolean;
}

export type ScreenOnDemand<Props> = ComponentType<Props> & {
  /** Settles when the screen can be drawn, or can't be had and says so. */
  readonly fetch: () => Promise<void>;
};

/** Makes a screen of what `load` imports. Call it once for each, in its module. */
export function onDemand<Props extends object>(load: () => Promise<ComponentType<Props>>): ScreenOnDemand<Props> {
  const code = new Store<Code<Props>>({});
  const loading = new SingleFlight<void>();
  const fetch = () =>
    loading.run(async () => {
      if (code.getSnapshot().Screen) return;
      code.set({});
      try {
        code.set({ Screen: await load() });
      } catch (failure) {
        logger.error('A screen did not load:', failure);
        code.set({ hasFailed: true });
      }
    });
  screens.add(fetch);
  return Object.assign((props: Props) => <Screen code={code} fetch={fetch} props={props} />, { fetch });
}

interface ScreenProps<Props> {
  code: Store<Code<Props>>;
  fetch: () => Promise<void>;
  props: Props;
}

function Screen<Props extends object>({ code, fetch, props }: ScreenProps<Props>) {
  const { Screen: Loaded, hasFailed = false } = useStore(code);
  useEffect(() => void fetch(), [fetch]);
  return Loaded ? <Loaded {...props} /> : <ScreenToCome hasFailed={hasFailed} onRetry={fetch} />;
}

function ScreenToCome({ hasFailed, onRetry }: { hasFailed: boolean; onRetry: () => void }) {
  const { t } = useTranslation();
  const isDue = useDeferredLoading(!hasFailed);
  if (hasFailed) return <RouteState text={t('errorBoundary.title')} onRetry={onRetry} />;
  return isDue ? <RouteState busy text={t('common.loading')} /> : null;
}

/** Whether a screen is there that is to appear whole, as behind a splash. Fetches it as soon as it is wanted. */
export function useFetched({ fetch }: Pick<ScreenOnDemand<never>, 'fetch'>, isWanted: boolean): boolean {
  const [isFetched, setFetched] = useState(false);
  useEffect(() => {
    if (isWanted) void fetch().then(() => setFetched(true));
  }, [isWanted, fetch]);
  return isFetched;
}

/** Loads all screens, one after the other, so that each is there when it is opened. */
export async function loadScreensAhead(mayGoOn: () => Promise<unknown> = nextIdleTime): Promise<void> {
  for (const fetch of screens) {
    await mayGoOn();
    await fetch();
  }
}
