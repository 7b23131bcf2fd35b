import { useEffect, useState } from 'react';
import { ZeluImageViewerHost } from '../../../../renderer/content/images/image-viewer-host.tsx';
import { Markdown } from '../../../../renderer/content/markdown/markdown.tsx';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Row } from '../row.tsx';
import './content.css';

/** A small picture, as models put them into their answers. */
function drawPicture(): string {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [480, 200];
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This page cannot draw');
  const sky = context.createLinearGradient(0, 0, 480, 200);
  sky.addColorStop(0, '#93c8cc');
  sky.addColorStop(1, '#f3d9b8');
  context.fillStyle = sky;
  context.fillRect(0, 0, 480, 200);
  return canvas.toDataURL('image/png');
}

const ANSWER = `# The Lisbon launch

Mara moved the launch to **Thursday, 14 May**. <quote>We can't promise the *offline* mode before \`build[7]\` is signed.</quote>
It belongs to [Lisbon launch](zelu://topic/detail?id=t1), and one task is open: [Ask Tom for the figures](zelu://task/t7 "Due today").

<quote>
Nobody has asked the printers yet.
</quote>

## What is left

1. Confirm the room with [the venue](https://example.com/room_(large)).
2. Send the invitations
   - partners, by e-mail
   - press, by ~~fax~~ phone
3. Check the list:
   - [x] budget
   - [ ] speakers

> Everything that isn't ready by Monday waits for the next release.

| Part | Owner | Days |
| --- | --- | ---: |
| Onboarding | Mara Lindqvist | 3 |
| Offline mode | Tom | 12 |
| Price page | nobody yet | 1 |

\`\`\`ts
/** Days until the launch, never below zero. */
export function daysLeft(launch: Date, now = new Date()): number {
  return Math.max(0, Math.ceil((launch.getTime() - now.getTime()) / 86_400_000));
}
\`\`\`

\`\`\`
Plain text keeps   its blanks, and scrolls when a line is longer than the column in which it stands, as this one is.
\`\`\`

### Links that lead nowhere

A [script](javascript:alert(1)), [another host](//example.com) and a <b>tag</b> do nothing.

---

![A picture of the coast](PICTURE)

![A broken picture](/missing.png)
`;

const PARAGRAPH = `The **second** review compares what was planned with what was done, names the people who know more, and ends with a list.

- Every claim has its source, such as [the minutes](https://example.com/minutes).
- Numbers are from \`report.csv\`, read on Monday.

`;

/** Hands the text out piece by piece, as it comes from the assistant. */
function useGrowingText(text: string, run: number, step: number): { readonly shown: string; readonly isStreaming: boolean } {
  const [length, setLength] = useState(text.length);
  useEffect(() => {
    if (!run) return;
    setLength(0);
    const timer = setInterval(() => setLength((last) => last + step), 40);
    return () => clearInterval(timer);
  }, [run, step]);
  return { shown: text.slice(0, length), isStreaming: run > 0 && length < text.length };
}

function GrowingAnswer({ name, text, step }: { name: string; text: string; step: number }) {
  const [run, setRun] = useState(0);
  const { shown, isStreaming } = useGrowingText(text, run, step);
  return (
    <>
      <Row label={`${name}: ${isStreaming ? 'arriving' : 'complete'}`}>
        <Button data-stream={name} onClick={() => setRun(run + 1)}>
          Let it arrive
        </Button>
      </Row>
      <div className="kit-answer" data-answer={name}>
        {(run > 0 || name !== 'Long answer') && (
          <Markdown text={shown} isStreaming={isStreaming} highlightCode={!isStreaming} appear={false} />
        )}
      </div>
    </>
  );
}

export function Content() {
  const [answer] = useState(() => ANSWER.replace('PICTURE', drawPicture()));
  return (
    <>
      <GrowingAnswer name="Answer" text={answer} step={12} />
      <GrowingAnswer name="Long answer" text={PARAGRAPH.repeat(70)} step={200} />
      <Row label="A document">
        <div className="kit-answer">
          <Markdown
            typography="document"
            text={'# Notes of Monday\n\nThe title is larger than\nwhat follows.\n\n# A part\n\n## In it'}
            keepLineBreaks
          />
        </div>
      </Row>
      <ZeluImageViewerHost />
    </>
  );
}
