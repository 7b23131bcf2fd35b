import { Avatar } from '../../../../renderer/ui/avatars/avatar.tsx';
import { PERSON_AVATAR_TONES } from '../../../../renderer/ui/avatars/identity.ts';
import { Row } from '../row.tsx';

const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><rect width="40" height="40" fill="#c9b8a6"/><circle cx="20" cy="16" r="7" fill="#5f4632"/><ellipse cx="20" cy="38" rx="13" ry="12" fill="#5f4632"/></svg>',
)}`;

/** A name for every colour of the palette. */
const identities = PERSON_AVATAR_TONES.map(({ family }) => family);

export function Avatars() {
  return (
    <>
      <Row label="Sizes">
        {[20, 24, 32, 40, 56, 96].map((size) => (
          <Avatar key={size} size={size} name="Mara" />
        ))}
      </Row>
      <Row label="People">
        {identities.map((family) => (
          <Avatar key={family} size={32} name={family} />
        ))}
      </Row>
      <Row label="Photos">
        <Avatar name="Mara" imageUrl={PHOTO} />
        <Avatar name="Ana" imageUrl="/no-such-photo.png" />
        <Avatar hue="teal" initial="Z" />
      </Row>
    </>
  );
}
