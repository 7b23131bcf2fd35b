import GraduationCap from 'lucide-react/icons/graduation-cap';
import ShieldCheck from 'lucide-react/icons/shield-check';
import Sparkles from 'lucide-react/icons/sparkles';
import { useLayoutEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SampleSkill } from '../../../../renderer/memory/memory-data.ts';
import { MemorySection } from '../../../../renderer/memory/memory-section.tsx';
import { useMemorySection } from '../../../../renderer/memory/section-context.ts';
import { SkillList } from '../../../../renderer/skills/skill-list.tsx';
import { SkillSheetDetail } from '../../../../renderer/skills/skill-sheet.tsx';
import { mapSkillList, mapSkillSheet } from '../../../../renderer/skills/skill-views.ts';
import { Tag } from '../../../../renderer/ui/controls/tag.tsx';
import { memoryIcon } from '../../../../renderer/ui/images/memory-icons.ts';
import { Card } from '../../../../renderer/ui/surfaces/card.tsx';
import { WaveDivider } from '../../../../renderer/ui/surfaces/wave-divider.tsx';
import { memoryFixture } from '../memory-fixture.ts';
import { Row } from '../row.tsx';
import './skills.css';

const nothing = () => {};

const actions = { use: true, edit: true, pause: true, delete: true };
const ITEMS = [
  { skill_id: '1', title: 'Weekly summary', summary: 'Sums up a week', slash_command: '/week', maturity: 'Refined', actions },
  { skill_id: '2', title: 'Answer to a guest by email', source_label: 'From a chat', has_unread_dot: true, actions },
  { skill_id: '3', title: 'Opening hours', icon: 'clock', activation_status: 'paused', slash_command: '/open' },
];
const LIST = mapSkillList({ items: ITEMS }, 'en');
const SHEET = {
  ...mapSkillSheet({ skill: ITEMS[0], sections: { capability: ['Reads recaps'], example_use_cases: ['What was settled?'] } }),
  learnedBehaviors: [{ id: '1', text: 'Begins with what is due', source: 'Monday’s chat' }],
  performanceSignal: 'Used 12 times, and never corrected.',
};

export function Skills() {
  return (
    <>
      <Row label="A list, in which something is being done">
        <div className="kit-skills">
          <SkillList view={LIST} actionsDisabled pendingSkillId="2" onOpenSkill={nothing} onOpenMenu={nothing} />
        </div>
      </Row>
      <Row label="All that a skill can tell">
        <div className="kit-skills">
          <SkillSheetDetail view={SHEET} />
        </div>
      </Row>
      <Row label="Samples in their frame">
        <div className="kit-skills kit-skills-frame">
          <MemorySection section="skills" data={memoryFixture} content={FixtureSkillsSection} />
        </div>
      </Row>
    </>
  );
}

// The samples

function FixtureSkillsSection() {
  const { data, setNav } = useMemorySection();
  const [selected, setSelected] = useState<SampleSkill>();
  useLayoutEffect(() => setNav(selected ? { level: 'detail', title: selected.name } : { level: 'list' }), [setNav, selected]);
  if (selected) return <FixtureSkillDetail skill={selected} />;
  return (
    <div className="kit-skills-grid">
      {data.skills.map((skill) => (
        <FixtureSkillCard key={skill.id} skill={skill} onOpen={setSelected} />
      ))}
    </div>
  );
}

function FixtureSkillCard({ skill, onOpen }: { skill: SampleSkill; onOpen: (skill: SampleSkill) => void }) {
  const { name, icon, stage, desc, used } = skill;
  const Glyph = memoryIcon(icon);
  return (
    <Card as="button" border="none" interactive className="kit-skill" onClick={() => onOpen(skill)}>
      <span>
        <Glyph size={16} aria-hidden />
        <strong>{name}</strong>
        <StageTag stage={stage} />
      </span>
      <span>{desc}</span>
      <small>{used}</small>
    </Card>
  );
}

const RUN_STEPS = [
  { title: 'Looks for what is asked', evidence: 'In recaps, chats and files' },
  { title: 'Writes a draft', evidence: 'In the words of earlier ones' },
  { title: 'Shows it before anything is sent' },
];

function FixtureSkillDetail({ skill: { name, icon, stage, used, desc } }: { skill: SampleSkill }) {
  const Glyph = memoryIcon(icon);
  return (
    <div className="kit-skill-detail">
      <Glyph size={26} aria-hidden />
      <h1>{name}</h1>
      <StageTag stage={stage} />
      <p>{used} · last run today</p>
      <WaveDivider />
      <h3>What it does</h3>
      <p>{desc}</p>
      <h3>How zelu runs it</h3>
      {RUN_STEPS.map((step) => (
        <FactCard key={step.title} {...step} />
      ))}
    </div>
  );
}

const STAGE_META = {
  learning: { icon: GraduationCap, color: 'orange' },
  refined: { icon: Sparkles, color: 'blue' },
  trusted: { icon: ShieldCheck, color: 'green' },
} as const;

function StageTag({ stage }: { stage: string }) {
  const { t } = useTranslation();
  const known = stage in STAGE_META ? (stage as keyof typeof STAGE_META) : 'learning';
  const { icon: Icon, color } = STAGE_META[known];
  const tone = { bg: `color-mix(in srgb, var(--zelu-color-${color}-500) 14%, transparent)`, fg: `var(--zelu-color-${color}-600)` };
  return (
    <Tag tone={tone} icon={<Icon size={11} strokeWidth={2.2} aria-hidden />}>
      {t(`memory.skills.stage.${known}`)}
    </Tag>
  );
}

function FactCard({ title, evidence }: { title: string; evidence?: string }) {
  return (
    <div className="kit-fact">
      <p>{title}</p>
      {evidence && <small>{evidence}</small>}
    </div>
  );
}
