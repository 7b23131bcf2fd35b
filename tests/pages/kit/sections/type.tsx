const STYLES = [
  ...['display-1', 'heading-1', 'heading-2', 'display-2', 'heading-3', 'paragraph-base', 'body-base', 'body-base-medium'],
  ...['body-small', 'caption', 'document-code'],
];

export function Type() {
  const samples = STYLES.map((name) => (
    <p key={name} style={{ font: `var(--zelu-type-${name})`, letterSpacing: `var(--zelu-type-${name}-letter-spacing)`, marginBottom: 8 }}>
      Ana will check 1,240 figures · {name}
    </p>
  ));
  return (
    <>
      {samples}
      <p className="kit-reading">
        The rollout moves to <strong>Thursday</strong>. Ana will check the figures with finance first; if <em>they</em> hold, the note goes
        out the same afternoon. <a href="#Type">See the recap</a> for what was said about the budget.
      </p>
    </>
  );
}
