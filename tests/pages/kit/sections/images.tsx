import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { CaretDownFilled, ListAiIcon, RecapIcon } from '../../../../renderer/ui/images/glyphs.tsx';
import { ResourceImage, ResourceImageProvider } from '../../../../renderer/ui/images/resource-image.tsx';
import { Row } from '../row.tsx';

/** Draws the resource's name, late for "late" and never for "missing". */
export async function loadResourceImageUrl(resourceId: string): Promise<string> {
  if (resourceId === 'late') await new Promise((resolve) => setTimeout(resolve, 1000));
  if (resourceId === 'missing') throw new Error('There is no such resource');
  const canvas = new OffscreenCanvas(320, 160);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This page cannot draw');
  context.fillStyle = '#93c8cc';
  context.fillRect(0, 0, 320, 160);
  context.fillStyle = '#211e1b';
  context.font = '32px sans-serif';
  context.fillText(resourceId, 32, 90);
  return URL.createObjectURL(await canvas.convertToBlob());
}

const PICTURES = {
  Stored: '/agent/resource/Lisbon%20launch',
  Late: '/agent/resource/late',
  Missing: '/agent/resource/missing',
  Unsafe: 'file:///etc/hostname',
};

export function Images() {
  const [shown, setShown] = useState<Record<string, boolean | undefined>>({});
  const [isThere, setThere] = useState(false);
  return (
    <ResourceImageProvider loadResourceImageUrl={loadResourceImageUrl}>
      <Row label="Pictures of answers">
        <Button onClick={() => setThere(!isThere)}>{isThere ? 'Remove the pictures' : 'Show the pictures'}</Button>
        {isThere &&
          Object.entries(PICTURES).map(([name, url]) => (
            <figure key={name}>
              <ResourceImage
                url={url}
                alt={name}
                width={160}
                height={80}
                onLoad={(loaded) => setShown((last) => ({ ...last, [name]: loaded }))}
              />
              <figcaption>
                {name}: {shown[name] === undefined ? 'loading' : shown[name] ? 'shown' : 'failed'}
              </figcaption>
            </figure>
          ))}
      </Row>
      <Row label="Glyphs of our own">
        {([14, 16, 20, 24] as const).map((size) => (
          <span key={size}>
            <ListAiIcon {...iconStroke(size)} /> <RecapIcon {...iconStroke(size)} />{' '}
          </span>
        ))}
        <CaretDownFilled /> <CaretDownFilled size={16} />
      </Row>
    </ResourceImageProvider>
  );
}
