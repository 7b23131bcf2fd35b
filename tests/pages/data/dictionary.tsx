/*
 * Lists the terms of the dictionary and lets them be added, imported, corrected and deleted.
 * `Dictionary` owns the query and passes it to the toolbar and to each row, which hand it to
 * `useWrite` together with the call they make. Adding and correcting use the same call; an id
 * tells them apart.
 */
import Trash from 'lucide-react/icons/trash-2';
import { type ChangeEvent, type FormEvent, useRef } from 'react';
import type { DictionaryEntry, DictionaryImported, DictionaryList } from '../../../common/server/api/dictionary.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../../renderer/server/auth-state.tsx';
import { type QueryResponse, useZeluQuery, zeluQueryOptions } from '../../../renderer/server/query.ts';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { Input } from '../../../renderer/ui/controls/field.tsx';
import { IconButton } from '../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../renderer/ui/controls/icon-stroke.ts';
import { List } from './list.tsx';
import { useWrite } from './write.ts';

interface Props {
  readonly query: QueryResponse<DictionaryList>;
}

export function Dictionary() {
  const { enabled } = useServerRoute();
  const query = useZeluQuery(zeluServerSdk.dictionary.list, zeluQueryOptions({ enabled }));
  return (
    <List title="Dictionary" empty="No terms yet." query={query} items={query.data?.items} actions={<Writes query={query} />}>
      {(entry) => <TermRow query={query} {...entry} />}
    </List>
  );
}

/** Hands the text of a form's only field on. */
const submitted = (save: (text: string, form: HTMLFormElement) => unknown) => (event: FormEvent<HTMLFormElement>) => {
  // Keeps the browser from loading a new page. The form is passed on as an argument because
  // `currentTarget` is no longer set once the handler has returned, and a save that waits for the
  // server needs it after that.
  event.preventDefault();
  save(String(new FormData(event.currentTarget).get('term')), event.currentTarget);
};

function Writes({ query }: Props) {
  // Two separate writes, so a running import doesn't show the Save button as pending, nor the
  // other way round.
  const save = useWrite(zeluServerSdk.dictionary.save, query);
  const { write, isWriting, answer, error } = useWrite(zeluServerSdk.dictionary.importCsv, query);
  const add = async (term: string, form: HTMLFormElement) => {
    // The field is cleared only after a successful write, so a term that failed stays there to be
    // sent again.
    if (await save.write({ term })) form.reset();
  };
  const picker = useRef<HTMLInputElement>(null);
  const pick = ({ target }: ChangeEvent<HTMLInputElement>) => {
    if (target.files?.[0]) void write(target.files[0]);
    // Without this, choosing the same file again would fire no change event. It has to follow the
    // lines that read `files`, since it empties that list too.
    target.value = '';
  };
  // An error goes before an answer. With neither, the value is falsy and no status line is
  // rendered.
  const outcome = error ? String((error as Error).message) : answer && toText(answer);
  return (
    <>
      <form onSubmit={submitted(add)}>
        <Input name="term" placeholder="How is it spelled?" aria-label="New term" required />
        <Button type="submit" variant="primary" pending={save.isWriting}>
          Save
        </Button>
        <Button pending={isWriting} onClick={() => picker.current?.click()}>
          Import CSV
        </Button>
        <input ref={picker} type="file" accept=".csv,text/csv" hidden onChange={pick} />
      </form>
      {outcome && <p role="status">{outcome}</p>}
    </>
  );
}

/**
 * Three new terms and one known one read "3 added, 1 known, 0 empty".
 */
const toText = ({ added, duplicates, empty_rows }: DictionaryImported) => `${added} added, ${duplicates} known, ${empty_rows} empty`;

/** Enter saves an edited term. */
function TermRow({ query, id, term }: DictionaryEntry & Props) {
  // Each row has its own writes, so an error colours only the field it belongs to. That field is
  // uncontrolled and reads `defaultValue` once; its key is the term, so a changed term mounts a
  // new field with the new text.
  const save = useWrite(zeluServerSdk.dictionary.save, query);
  const remove = useWrite(zeluServerSdk.dictionary.delete, query);
  return (
    <>
      <form className="data-text" onSubmit={submitted((term) => void save.write({ id, term }))}>
        <Input
          name="term"
          key={term}
          defaultValue={term}
          fieldSize="sm"
          aria-label={`Spelling of ${term}`}
          tone={save.error ? 'error' : 'default'}
        />
      </form>
      <IconButton label={`Delete ${term}`} variant="ghost" size="sm" onClick={() => void remove.write({ ids: [id] })}>
        <Trash {...iconStroke(16)} aria-hidden />
      </IconButton>
    </>
  );
}
