import { siClaudecode } from 'simple-icons';
import type { MemoryImportAgent } from '../../../common/memory-import.ts';
import { IconSvg } from '../../ui/brands/icon-svg.tsx';

/** The mark of an agent, beside its name. */
export function AgentLogo({ agent }: { agent: MemoryImportAgent }) {
  if (agent === 'claude_code') {
    return (
      <IconSvg color={`#${siClaudecode.hex}`}>
        <path d={siClaudecode.path} />
      </IconSvg>
    );
  }
  return (
    <IconSvg color="none">
      <g stroke="currentColor" strokeWidth="2" strokeLinecap="round" strokeLinejoin="round">
        <rect x="2" y="3" width="20" height="18" rx="6" />
        <path d="m7.5 9 3 3-3 3M13 15h3.5" />
      </g>
    </IconSvg>
  );
}
