import { object } from 'valibot';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { PushProject } from '../../common/push-project.ts';
import type { PushBanner } from '../../common/services/events/events.ts';
import type { ServiceContext } from '../context.ts';
import { requiredText } from '../input.ts';
import { migrate } from '../store.ts';

const MIGRATIONS = ['CREATE TABLE push_registration (device_id TEXT PRIMARY KEY, account INTEGER NOT NULL, token TEXT NOT NULL) STRICT'];

/** Sends the banners of an account to the devices that have registered for them, also when Zelu shows no window. */
export function push({ store, broker, agent, api, native }: ServiceContext): void {
  migrate(store, 'push', MIGRATIONS);
  const registrations = new Listeners<[]>((failure) => {
    throw failure;
  });
  const findAccount = store.prepare<[string], { account: number }>('SELECT account FROM push_registration WHERE token = ?');

  agent.on('POST /agent/push-register', object({ device_id: requiredText, token: requiredText }), ({ account, body }) => {
    store.prepare('INSERT OR REPLACE INTO push_registration VALUES (?, ?, ?)').run(body.device_id, account, body.token);
    registrations.emit();
  });
  api.onPrivate('GET /control/push-registrations', () => store.prepare('SELECT * FROM push_registration').all());

  native.add(PushProject, {
    receive: ({ token }, emit) => {
      let stop = () => {};
      const follow = () => {
        stop();
        const found = findAccount.get(token);
        if (!found) return;
        stop = broker.subscribe(found.account, ({ module, payload, seq }) => {
          const { title, body, deepLink, notificationId } = payload as Partial<PushBanner>;
          if (module === 'push')
            emit({ title: title ?? '', body: body ?? '', deepLink: deepLink ?? '', notificationId: notificationId ?? '', messageId: seq });
        });
      };
      follow();
      const forget = registrations.add(follow);
      return () => {
        stop();
        forget();
      };
    },
  });
}
