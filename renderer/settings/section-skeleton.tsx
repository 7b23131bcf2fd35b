import type { ReactNode } from 'react';
import { SkeletonBlock, SkeletonLine, type SkeletonProps, SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { useDeferredLoading } from '../ui/transitions/body-status.ts';
import rowStyles from './rows.module.css';
import { SettingsDivider } from './rows.tsx';
import styles from './section-skeleton.module.css';
import type { SettingsSkeleton } from './sections.ts';

/** What stands in a section's place while its data loads. */

const SKEL_BODY = { height: 13, radius: 'md' } as const satisfies SkeletonProps;
const SKEL_SUB = { height: 11, radius: 'md' } as const satisfies SkeletonProps;
const SKEL_CONTROL = { width: 96, height: 32, radius: 'lg' } as const satisfies SkeletonProps;
const SKEL_SWITCH = { width: 40, height: 20, radius: 'full' } as const satisfies SkeletonProps;
const ROW_TEXT_LINES = [
  { ...SKEL_BODY, width: '42%' },
  { ...SKEL_SUB, width: '64%' },
] as const satisfies readonly SkeletonProps[];

const times = (count: number, draw: (index: number) => ReactNode) => Array.from({ length: count }, (_, index) => draw(index));

function SkeletonRow({ control }: { control: SkeletonProps }) {
  return (
    <div className={rowStyles.row}>
      <SkeletonStack lines={ROW_TEXT_LINES} gap={6} />
      <SkeletonBlock {...control} />
    </div>
  );
}

const ListRows = ({ rows }: { rows: number }) =>
  times(rows, (index) => <SkeletonRow key={index} control={{ width: 72, height: 26, radius: 'lg' }} />);

export interface SkeletonControlGroupProps {
  titled?: boolean;
  factRows?: number;
  controlRows?: number;
  switchRows?: number;
  checkRows?: number;
  children?: ReactNode;
}

export function SkeletonControlGroup({
  titled = false,
  factRows = 0,
  controlRows = 0,
  switchRows = 0,
  checkRows = 0,
  children,
}: SkeletonControlGroupProps) {
  return (
    <div className={rowStyles.group}>
      {titled && (
        <div className={styles.title}>
          <SkeletonLine {...SKEL_SUB} width={128} />
        </div>
      )}
      <div className={rowStyles.card}>
        {factRows > 0 && (
          <div className={styles.facts}>
            {times(factRows, (index) => (
              <SkeletonStack
                key={index}
                gap={6}
                lines={[
                  { width: '58%', height: 10, radius: 'md' },
                  { ...SKEL_BODY, width: '76%' },
                ]}
              />
            ))}
          </div>
        )}
        {times(controlRows, (index) => (
          <SkeletonRow key={index} control={SKEL_CONTROL} />
        ))}
        {times(switchRows, (index) => (
          <SkeletonRow key={index} control={SKEL_SWITCH} />
        ))}
        {times(checkRows, (index) => (
          <div key={index} className={styles.check}>
            <SkeletonLine {...SKEL_BODY} width="68%" />
            <SkeletonBlock width={56} height={24} radius="md" />
            <SkeletonLine {...SKEL_SUB} width="78%" />
          </div>
        ))}
        {children}
      </div>
    </div>
  );
}

const AccountSkeleton = () => (
  <>
    <SkeletonControlGroup>
      <div className={styles.field}>
        <SkeletonLine {...SKEL_BODY} width={56} />
        <SkeletonBlock width={40} height={40} radius="full" />
      </div>
      <div className={styles.field}>
        <SkeletonLine {...SKEL_BODY} width={48} />
        <SkeletonBlock {...SKEL_CONTROL} width={200} />
      </div>
    </SkeletonControlGroup>
    <SettingsDivider />
    <SkeletonControlGroup controlRows={2} />
    <SettingsDivider />
    <SkeletonControlGroup titled>
      <ListRows rows={3} />
    </SkeletonControlGroup>
  </>
);

const GeneralSkeleton = () => (
  <>
    <SkeletonControlGroup titled controlRows={2} />
    <SettingsDivider />
    <SkeletonControlGroup titled switchRows={3} />
    <SettingsDivider />
    <SkeletonControlGroup titled controlRows={4} />
  </>
);

const DictionarySkeleton = () => (
  <>
    <div className={styles.toolbar}>
      <SkeletonBlock width={200} height={28} radius="full" />
      <SkeletonBlock width={84} height={28} radius="lg" />
    </div>
    <div className={styles.tiles}>
      {times(9, (index) => (
        <SkeletonBlock key={index} height={42} radius="xl" />
      ))}
    </div>
  </>
);

const DiagnosticsSkeleton = () => (
  <>
    <SkeletonControlGroup titled factRows={4} />
    <SkeletonControlGroup titled factRows={2} controlRows={1} checkRows={2} />
    <SkeletonControlGroup titled factRows={3} />
    <SkeletonControlGroup titled controlRows={1} />
  </>
);

const SHAPES = { account: AccountSkeleton, general: GeneralSkeleton, dictionary: DictionarySkeleton, diagnostics: DiagnosticsSkeleton };

/** Short waits show none. */
export function SectionSkeleton({ variant, rows = 6 }: { variant: SettingsSkeleton['variant']; rows?: number }) {
  const isDue = useDeferredLoading(true);
  const Shape = variant === 'rows' ? undefined : SHAPES[variant];
  return (
    <div aria-busy="true">
      {isDue &&
        (Shape ? (
          <Shape />
        ) : (
          <SkeletonControlGroup>
            <ListRows rows={rows} />
          </SkeletonControlGroup>
        ))}
    </div>
  );
}
