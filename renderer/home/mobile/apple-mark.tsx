import { siApple } from 'simple-icons';
import { IconSvg } from '../../ui/brands/icon-svg.tsx';

export const AppleMark = () => (
  <IconSvg color="currentColor" size={16}>
    <path d={siApple.path} />
  </IconSvg>
);
