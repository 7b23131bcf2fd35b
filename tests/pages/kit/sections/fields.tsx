import { Input, Textarea } from '../../../../renderer/ui/controls/field.tsx';
import { Row } from '../row.tsx';

export function Fields() {
  return (
    <>
      <Row label="One line">
        <Input className="kit-field" aria-label="Title" defaultValue="Quarterly report" />
        <Input className="kit-field" aria-label="Search" placeholder="Search or ask" />
        <Input className="kit-field" aria-label="E-mail" tone="error" defaultValue="mara@" />
        <Input className="kit-field" aria-label="Account" disabled defaultValue="Not editable" />
        <Input className="kit-field" aria-label="Small" fieldSize="sm" placeholder="Small" />
      </Row>
      <Row label="Several lines">
        <Textarea className="kit-field" aria-label="Notes" placeholder="Notes" />
        <Textarea
          className="kit-field"
          aria-label="Instructions"
          fixedHeight="medium"
          defaultValue="Summarise every call with the Lisbon team."
        />
        <Textarea className="kit-field" aria-label="Small notes" fieldSize="sm" placeholder="Small" />
      </Row>
    </>
  );
}
