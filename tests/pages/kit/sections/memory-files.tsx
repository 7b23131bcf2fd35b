import { Fragment, useLayoutEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SampleFile } from '../../../../renderer/memory/memory-data.ts';
import { MemorySection } from '../../../../renderer/memory/memory-section.tsx';
import { useMemorySection } from '../../../../renderer/memory/section-context.ts';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { SegmentedTabs } from '../../../../renderer/ui/controls/segmented-tabs.tsx';
import { Tag } from '../../../../renderer/ui/controls/tag.tsx';
import { fixtureFileIconKind } from '../../../../renderer/ui/files/artwork-kind.ts';
import { FileIcon } from '../../../../renderer/ui/files/file-artwork.tsx';
import { EmptyState } from '../../../../renderer/ui/messages/state-message.tsx';
import { Card } from '../../../../renderer/ui/surfaces/card.tsx';
import { SkeletonStack } from '../../../../renderer/ui/surfaces/skeleton.tsx';
import { memoryFixture } from '../memory-fixture.ts';
import { Row } from '../row.tsx';
import './memory-files.css';

export const MemoryFiles = () => (
  <Row label="Samples in their frame">
    <div className="kit-memory-files">
      <MemorySection section="files" data={memoryFixture} content={FixtureFilesSection} />
    </div>
  </Row>
);

const FILTERS = {
  all: 'common.all',
  docs: 'memory.files.filter.docs',
  sheets: 'memory.files.filter.sheets',
  slides: 'memory.files.filter.slides',
  images: 'memory.files.filter.images',
  audio: 'memory.files.filter.audio',
} as const;
type Filter = keyof typeof FILTERS;

const iconKindOf = ({ type }: SampleFile) => fixtureFileIconKind(type === 'images' ? 'image' : type);

function FixtureFilesSection() {
  const { t } = useTranslation();
  const { data, setNav } = useMemorySection();
  const [filter, setFilter] = useState<Filter>('all');
  const [selected, setSelected] = useState<SampleFile>();
  useLayoutEffect(() => setNav(selected ? { level: 'detail', title: selected.name } : { level: 'list' }), [setNav, selected]);
  if (selected) return <FixtureFilePreview file={selected} />;
  const files = data.files.filter(({ type }) => filter === 'all' || type === filter);
  return (
    <>
      <SegmentedTabs<Filter>
        tabs={(Object.keys(FILTERS) as Filter[]).map((id) => ({ id, label: t(FILTERS[id]) }))}
        activeId={filter}
        label={t('memory.files.filters')}
        semantics="tablist"
        size="sm"
        appearance="outlined"
        onChange={setFilter}
      />
      {files.length === 0 ? (
        <EmptyState title={t('memory.files.empty.title')} text="" />
      ) : (
        <div className="kit-memory-files-grid">
          {files.map((file) => (
            <Card key={file.id} as="button" border="none" interactive onClick={() => setSelected(file)}>
              <FileIcon kind={iconKindOf(file)} label={file.type} size={62} />
              <strong>{file.name}</strong>
              <span>{file.meta}</span>
              <small>
                <Tag>{file.topic}</Tag>
                {file.time}
              </small>
            </Card>
          ))}
        </div>
      )}
    </>
  );
}

const LINES = [92, 100, 97, 64, 100, 88, 95, 41];

function FixtureFilePreview({ file }: { file: SampleFile }) {
  const { t } = useTranslation();
  const { name, type, meta, topic, time } = file;
  const facts = {
    'memory.files.detail.type': t(FILTERS[type as Filter]),
    'memory.kind.topic': topic,
    'memory.files.detail.size': meta,
    'memory.files.detail.added': time,
  } as const;
  return (
    <article className="kit-memory-file">
      <header data-workspace-detail-hero>
        <FileIcon kind={iconKindOf(file)} label={type} size={62} />
        <h1>{name}</h1>
        <p>{`${meta} · ${topic}`}</p>
        <Button appearance="bare">{t('memory.files.action.open')}</Button>
        <Button>{t('memory.files.action.download')}</Button>
      </header>
      <Card border="none">
        <SkeletonStack lines={LINES} />
      </Card>
      <h2>{t('memory.files.detail.details')}</h2>
      <dl>
        {Object.entries(facts).map(([label, value]) => (
          <Fragment key={label}>
            <dt>{t(label as keyof typeof facts)}</dt>
            <dd>{value}</dd>
          </Fragment>
        ))}
      </dl>
    </article>
  );
}
