import { withoutDirectionSigns } from '../../common/visible-text.ts';
import { shorten } from '../language/wording.ts';

const LONGEST = 80;

/**
 * What a Markdown file is called, so that it can be saved under its name everywhere. The time "5:30" becomes "5.30". Whoever
 * has sent an invitation has written its title: what turns the direction of letters would make the name end in another type.
 */
export const fileNameOf = (title: string): string =>
  `${shorten(
    withoutDirectionSigns(title)
      .replace(/(?<=\d):(?=\d)/g, '.')
      .replace(/[\\/:*?"<>|\s\p{Cc}]+/gu, ' ')
      .trim() || 'Untitled',
    LONGEST,
  )}.md`;
