import { ResourceImageProvider } from '../../../../renderer/ui/images/resource-image.tsx';
import { CAPTURE_CARDS, CONNECTOR_CARDS, RECAP_CARDS, SUMMARY_CARDS, TYPED_CARDS } from '../../../support/typed-cards.ts';
import { Row } from '../row.tsx';
import { List } from './cards.tsx';
import { loadResourceImageUrl } from './images.tsx';

const GROUPS = {
  'One of each type': TYPED_CARDS,
  Captures: CAPTURE_CARDS,
  'Access to a service': CONNECTOR_CARDS,
  'Recaps in each state': RECAP_CARDS,
  'Summaries of a listening': SUMMARY_CARDS,
};

export const TypedCards = () => (
  <ResourceImageProvider loadResourceImageUrl={loadResourceImageUrl}>
    {Object.entries(GROUPS).map(([label, cards]) => (
      <Row key={label} label={label}>
        <List cards={cards} />
      </Row>
    ))}
  </ResourceImageProvider>
);
