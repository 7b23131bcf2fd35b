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
  for (const [top, color] of [
    [0, '#93c8cc'],
    [110, '#4f8f9c'],
    [150, '#f3d9b8'],
  ] as const) {
    context.fillStyle = color;
    context.fillRect(0, top, 480, 200);
  }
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

const CODE = `\`\`\`python
print(sorted({"Lisbon": 14, "Porto": 21}))
\`\`\`
`;

const QUOTES = `> <quote>The ferry leaves at nine.</quote>
> <quote>Then it comes back at noon.</quote>
> Ana Duarte [Timetable](zelu://recap/1) Tue, 11:04 am

That is all that was said of it.
`;

interface SampleProps {
  name: string;
  text: string;
  /** So many characters arrive at once. */
  step: number;
}

/** A text that comes piece by piece, as from the assistant, or is there already. */
function Sample({ name, text, step }: SampleProps) {
  const [length, setLength] = useState<number>();
  const isStreaming = length !== undefined && length < text.length;
  useEffect(() => {
    if (!isStreaming) return;
    const timer = setInterval(() => setLength((last = 0) => last + step), 40);
    return () => clearInterval(timer);
  }, [isStreaming, step]);
  return (
    <>
      <Row label={name}>
        <Button data-show={name} onClick={() => setLength(text.length)}>
          Show
        </Button>
        <Button data-stream={name} onClick={() => setLength(0)}>
          Let it arrive
        </Button>
      </Row>
      {length !== undefined && (
        <div className="kit-answer" data-answer={name}>
          <Markdown text={text.slice(0, length)} isStreaming={isStreaming} highlightCode={!isStreaming} appear={false} />
        </div>
      )}
    </>
  );
}

export function Content() {
  const [answer] = useState(() => ANSWER.replace('PICTURE', drawPicture()));
  return (
    <>
      <Sample name="Answer" text={answer} step={12} />
      <Sample name="20 KB" text={PARAGRAPH.repeat(Math.ceil(20_000 / PARAGRAPH.length))} step={200} />
      <Sample name="Code" text={CODE} step={2} />
      <Sample name="Quotes" text={QUOTES} step={12} />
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
