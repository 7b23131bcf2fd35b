import { CONNECTOR_ICONS } from '../../../../renderer/ui/brands/connector-icons.tsx';
import { Row } from '../row.tsx';

export function Brands() {
  return (
    <>
      {[32, 20].map((size) => (
        <Row key={size} label={`${size} px`}>
          {[...CONNECTOR_ICONS].map(([key, Glyph]) => (
            <span key={key} title={key} data-brand={key} style={{ width: size, height: size }}>
              <Glyph />
            </span>
          ))}
        </Row>
      ))}
    </>
  );
}
