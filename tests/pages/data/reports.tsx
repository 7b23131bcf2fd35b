import { ANALYTICS_EVENTS, initAnalytics, trackEvent } from '../../../renderer/analytics/analytics.ts';
import { Button } from '../../../renderer/ui/controls/button.tsx';

/** Reports as much in one moment as users do in an hour. */
export function Reports() {
  const track = () => {
    initAnalytics();
    for (let index = 0; index < 1000; index++) {
      trackEvent(ANALYTICS_EVENTS.TASK_DETAIL_OPENED, { task_id: String(index), status: 'done', source: 'task_list' });
    }
  };
  return <Button onClick={track}>Track 1,000 events</Button>;
}
