import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { EditableResource, FileEditorControls } from '../../files/editing/file-editor-controls.ts';
import { FileEditorPage } from '../../files/editing/file-editor-page.tsx';
import { FileEditorActions } from '../../files/markdown-editor/file-editor-actions.tsx';
import type { PersonAvatarTone } from '../../ui/avatars/identity.ts';
import type { ContextMenuItem } from '../../ui/menus/context-menu.tsx';
import { SkeletonBlock, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { MovingRows } from '../../ui/transitions/moving-rows.tsx';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import { WorkspacePanelActions } from '../../ui/workspace/panel-actions.tsx';
import { useLatest } from '../../use-latest.ts';
import { useFocusAfterEditing } from '../../workspace/page-focus.ts';
import { RouteState } from '../../workspace/page-state/route-state.tsx';
import { useMemorySection } from '../section-context.ts';
import { AboutYouConflictCard, type DocumentConflict } from './conflict-card.tsx';
import { DocumentBand } from './document-band.tsx';
import type { MemoryPageSection, PortraitView } from './document-model.ts';
import { AboutYouEmptySection, AboutYouSection } from './document-sections.tsx';
import { DotSeparated } from './dot-separated.tsx';
import styles from './memory-document-page.module.css';
import { useNewFactReveal } from './new-fact-reveal.ts';
import { AboutYouPortrait, LOADING_LINE } from './portrait.tsx';
import { readingSection, returnToSection } from './reading-section.ts';

export type DocumentTone = Pick<PersonAvatarTone, 'accent'>;

export type DocumentView =
  | { readonly status: 'loading' }
  | { readonly status: 'error' }
  | {
      readonly status: 'ready';
      readonly name: string;
      /** Short parts with " · " between them. */
      readonly identity: string | null;
      readonly portrait: PortraitView | undefined;
      readonly tone: DocumentTone;
      readonly sections: readonly MemoryPageSection[];
      readonly conflicts: readonly DocumentConflict[];
      /** The texts of the lines that were added since the user last looked. */
      readonly newLines?: readonly string[];
    };

export interface MemoryDocumentPageProps {
  view: DocumentView;
  editor: FileEditorControls;
  collapsedSections: ReadonlySet<string>;
  onToggleSection: (key: string) => void;
  onRetry?: () => void;
  onResolveConflict: (id: string, accept: boolean) => void;
  title: string;
  resource: EditableResource;
  /** Stands above the portrait. */
  portraitSource: string;
  /** Stands below the sections while there is no portrait. */
  footNote: string;
  loadFailed: string;
  /** Where editing begins: in the section that is being read, or at the top. */
  editLandsOn: 'reading' | 'top';
  avatar?: ReactNode;
  /** An avatar will come. */
  loadingAvatar?: boolean;
  /** Places the field for the title while editing. */
  editHeader?: (field: ReactNode) => ReactNode;
  menu?: readonly ContextMenuItem[];
}

const NO_LINES: readonly string[] = [];

/** What Zelu knows about somebody, to be read and edited. */
export function MemoryDocumentPage(props: MemoryDocumentPageProps) {
  const { view, editor, onRetry, title, resource, loadFailed, editLandsOn, avatar, loadingAvatar = false, editHeader, menu } = props;
  const { setNav } = useMemorySection();
  const [sections, setSections] = useState<HTMLElement | null>(null);
  const { state } = editor;
  const isEditing = state.status !== 'closed';
  const isReady = view.status === 'ready';
  const newLines = (isReady && view.newLines) || NO_LINES;
  useNewFactReveal(isEditing ? null : sections, newLines.length > 0);
  useFocusAfterEditing(isEditing);

  const { setLanding } = useSectionMemory(editor, sections);
  const start = (section: string | null) => {
    setLanding(section);
    editor.onStart(resource);
  };
  // Read at the click: the editor takes the place of the sections.
  const edit = useLatest(() => start(editLandsOn === 'reading' ? readingSection(sections) : null));

  const { canUndo, canRedo } = editor.history;
  const canEdit = isReady && !isEditing;
  const controls = useLatest(editor);
  const { status } = state;
  const actions = useMemo(() => {
    if (status === 'closed') return undefined;
    const history = {
      canUndo,
      canRedo,
      onUndo: () => controls.current.history.onUndo(),
      onRedo: () => controls.current.history.onRedo(),
    };
    const { onCancel, onSave } = { onCancel: () => controls.current.onCancel(), onSave: () => controls.current.onSave() };
    return <FileEditorActions status={status} history={history} onCancel={onCancel} onSave={onSave} />;
  }, [status, canUndo, canRedo, controls]);
  useLayoutEffect(() => {
    setNav({
      level: 'detail',
      title,
      ...(canEdit && { edit: { onClick: () => edit.current() } }),
      ...(actions ? { actions } : menu && { menu }),
    });
  }, [setNav, title, canEdit, edit, actions, menu]);

  const tone = isReady ? view.tone : undefined;
  if (isEditing && status !== 'loading') {
    return (
      <div className={styles.page} data-editing data-sticky-header>
        {tone && <DocumentBand tone={tone} />}
        <FileEditorPage resource={resource} controls={editor} renderTitle={editHeader} />
      </div>
    );
  }
  if (view.status === 'error') return <RouteState text={loadFailed} {...(onRetry && { onRetry })} />;
  if (view.status === 'loading') return <DocumentSkeleton withAvatar={loadingAvatar || avatar !== undefined} />;
  return (
    <div className={styles.page} data-text-selectable="true" data-sticky-header>
      <DocumentBand tone={view.tone} />
      <DocumentContent {...props} view={view} newLines={newLines} setSections={setSections} onStart={start} />
    </div>
  );
}

/** The section in which editing begins, and the one to which the page returns from it. Each is used once. */
function useSectionMemory({ state }: FileEditorControls, sections: HTMLElement | null) {
  const landing = useRef<string | null>(null);
  const returning = useRef<string | null>(null);
  const editing = 'editing' in state ? state.editing : undefined;
  useEffect(() => {
    const title = landing.current;
    if (!editing || title === null) return;
    // Its content has to be laid out first.
    const frame = requestAnimationFrame(() => {
      landing.current = null;
      if (editing.kind === 'document') editing.body.placeCaretInSection(title);
    });
    return () => cancelAnimationFrame(frame);
  }, [editing]);
  const isClosed = state.status === 'closed';
  useLayoutEffect(() => {
    if (!isClosed || !sections || returning.current === null) return;
    returnToSection(sections, returning.current);
    returning.current = null;
  }, [isClosed, sections]);
  const setLanding = (title: string | null) => {
    landing.current = title;
    returning.current = title;
  };
  return { setLanding };
}

interface DocumentContentProps extends Omit<MemoryDocumentPageProps, 'view'> {
  view: Extract<DocumentView, { status: 'ready' }>;
  newLines: readonly string[];
  setSections: (element: HTMLElement | null) => void;
  onStart: (section: string) => void;
}

function DocumentContent({ view, newLines, setSections, onStart, ...props }: DocumentContentProps) {
  const { name, identity, portrait, sections, conflicts } = view;
  const { title, avatar, portraitSource, footNote, collapsedSections, onToggleSection, onResolveConflict } = props;
  const newTexts = useMemo(() => new Set(newLines), [newLines]);
  return (
    <>
      <header className={styles.hero}>
        {avatar}
        <div>
          {/* Where it says something else than the bar, both stand. */}
          <h1>{name === title ? <PageTitle>{name}</PageTitle> : name}</h1>
          {identity && (
            <p>
              <DotSeparated text={identity} />
            </p>
          )}
        </div>
      </header>
      {portrait && <AboutYouPortrait portrait={portrait} source={portraitSource} />}
      <div ref={setSections}>
        <MovingRows className={styles.sections} order={conflicts.map(({ id }) => id).join()}>
          {conflicts.map((conflict) => (
            <AboutYouConflictCard key={conflict.id} conflict={conflict} onResolve={onResolveConflict} />
          ))}
          {sections.map((section) =>
            section.count > 0 ? (
              <AboutYouSection
                key={section.key}
                section={section}
                newLines={newTexts}
                collapsed={collapsedSections.has(section.key)}
                onToggle={onToggleSection}
              />
            ) : (
              <AboutYouEmptySection key={section.key} section={section} onStart={onStart} />
            ),
          )}
        </MovingRows>
      </div>
      {!portrait && <p className={styles.footNote}>{footNote}</p>}
    </>
  );
}

const LOADING_AVATAR = 72;
const LOADING_HEAD = ['38%', '56%'];
const LOADING_GROUP = ['30%', '82%', '64%', '74%'];
const linesOf = (widths: readonly string[]) => widths.map((width) => ({ width, height: LOADING_LINE }));

const DocumentSkeleton = ({ withAvatar }: { withAvatar: boolean }) => (
  <div className={styles.page} aria-busy>
    {/* The name is to stand beside the avatar. In the title bar, it would only flash. */}
    {withAvatar && <WorkspacePanelActions hideTitle />}
    <div className={styles.hero}>
      {withAvatar && <SkeletonBlock width={LOADING_AVATAR} height={LOADING_AVATAR} radius="full" />}
      <SkeletonStack lines={linesOf(LOADING_HEAD)} />
    </div>
    <SkeletonStack gap={16} lines={linesOf(LOADING_GROUP)} />
  </div>
);
