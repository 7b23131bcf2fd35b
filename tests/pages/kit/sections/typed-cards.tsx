import { ResourceImageProvider } from '../../../../renderer/ui/images/resource-image.tsx';
import { TYPED_CARDS } from '../../../support/typed-cards.ts';
import { Row } from '../row.tsx';
import { List } from './cards.tsx';
import { loadResourceImageUrl } from './images.tsx';

export const TypedCards = () => (
  <ResourceImageProvider loadResourceImageUrl={loadResourceImageUrl}>
    {Object.entries(TYPED_CARDS).map(([label, cards]) => (
      <Row key={label} label={label}>
        <List cards={cards} />
      </Row>
    ))}
  </ResourceImageProvider>
);
