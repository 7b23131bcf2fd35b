import { createRoot } from 'react-dom/client';
import type { InsightDetail } from '../../../common/insights.ts';
import { loadMarkdownRenderer } from '../../../renderer/content/markdown/markdown.tsx';
import { startI18n } from '../../../renderer/i18n/language.ts';
import { mapInsightDetail } from '../../../renderer/insights/detail/insight-detail.ts';
import { InsightDetailView } from '../../../renderer/insights/detail/insight-detail-view.tsx';
import { InsightDetailShell } from '../../../renderer/insights/detail/insight-route.tsx';
import type { HomeInsight } from '../../../renderer/insights/home-insight.ts';
import { InsightMasonry } from '../../../renderer/insights/masonry/insight-masonry.tsx';
import { useMotionVariables } from '../../../renderer/ui/motion-variables.ts';
import { FULL } from './full-insight.ts';

/** An insight with all that one can have; or with `?cards=…` so many of them in columns. */

const cards = Number(new URLSearchParams(location.search).get('cards'));
const did: unknown[] = [];
Object.assign(window, { did });
const keep = (what: unknown) => void did.push(what);

const cardOf = (index: number): HomeInsight => ({
  ...{ id: `${index}`, type: 'signals', label: 'Signals', icon: 'eye', tags: [], isRead: false },
  title: `“Step two” came up in ${index} meetings`,
  body: `Nobody has **taken** its text yet. ${'Ana needs it before her slides on Friday. '.repeat((index * 7) % 5)}[Where?](https://a.example)`,
});
const INSIGHTS = Array.from({ length: cards }, (_, index) => cardOf(index));

function InsightsPage({ insight }: { insight: InsightDetail }) {
  useMotionVariables();
  if (cards > 0) {
    return (
      <div style={{ height: '100vh', overflowY: 'auto', padding: 24, boxSizing: 'border-box' }}>
        <InsightMasonry insights={INSIGHTS} onOpen={({ id }) => keep(id)} />
      </div>
    );
  }
  return (
    <div style={{ height: '100vh' }}>
      <InsightDetailShell>
        <InsightDetailView
          detail={mapInsightDetail(insight).detail}
          onOpenSource={keep}
          onOpenTopic={keep}
          onWhatsNext={keep}
          onAskMore={keep}
        />
      </InsightDetailShell>
    </div>
  );
}

startI18n();
await loadMarkdownRenderer();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(<InsightsPage insight={FULL} />);
