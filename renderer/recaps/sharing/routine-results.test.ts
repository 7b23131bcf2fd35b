/*
 * Checks how results of routines become cards or text, and which source wins when a result has
 * several or none. Single results go through mapRoutineResultItem; the last two tests take whole
 * groups, where empty routines drop out and a repeated heading is cut. The number 7 is the
 * fallback chat throughout, so an ownerChatId of 7 means that the result named no usable chat.
 */
import { expect, it } from 'vitest';
import { RoutineListeningResult } from '../../../common/services/recap.ts';
import { mapRecapRoutineGroups, mapRoutineResultItem } from './routine-results.ts';

const result = (fields: Partial<RoutineListeningResult>) => RoutineListeningResult.create({ outputId: 'o', ...fields });
const shell = { todos: [] };

// A case matches only the fields it lists. The entry 5 isn't a record and is dropped; msgId 0
// still counts as given, hence '0'. Chat 0 isn't valid, so 7 owns that card.
it.each<[string, Partial<RoutineListeningResult>, object[]]>([
  [
    'its own cards, in the chat that holds them',
    { cardsJson: JSON.stringify([{ card_id: 'a', type: 'GenericCard' }, 5]), chatId: 9, msgId: 0 },
    [{ kind: 'card', ownerChatId: 9, card: { messageId: '0' } }],
  ],
  ['a task', { type: 'task', detailJson: '{"id_str":"4"}' }, [{ key: 'o:o:task:detail', ownerChatId: 7, card: { type: 'TaskCard' } }]],
  ['to-dos', { type: 'todo', detailJson: JSON.stringify({ shell, todo_id_strs: ['5'] }) }, [{ key: 'o:o:todo:detail' }]],
  [
    'a to-do that is only named',
    { type: 'todo', id: ' 5 ', chatId: 0 },
    [{ key: 'o:o:todo:fallback', ownerChatId: 7, card: { payload: { dataSource: { todo_id_strs: ['5'] } } } }],
  ],
  ['its text', { markdown: ' ', title: ' Who pays? ' }, [{ kind: 'markdown', key: 'o:markdown', markdown: 'Who pays?' }]],
  ['nothing without any of these', { cardsJson: 'no JSON' }, []],
])('shows a result as %s', (_, fields, items) => {
  expect(mapRoutineResultItem(result(fields), 7)).toMatchObject(items);
});

it('leaves out routines with nothing to show', () => {
  const groups = [[result({})], [result({ title: 'Yes' })]].map((items) => ({ routineId: '', name: '', items }));
  expect(mapRecapRoutineGroups(groups, 7)).toMatchObject([{ id: 'routine-1' }]);
});

it('says the name of a routine once, above its notes', () => {
  // The heading must end right after the name, so '# Follow-up call' stays whole.
  const items = [result({ markdown: '# Follow-up\n\nPlanning\n\n- Who pays?\n' }), result({ markdown: '# Follow-up call' })];
  const [group] = mapRecapRoutineGroups([{ routineId: '3', name: 'Follow-up', items }], 7);
  expect(group?.items).toMatchObject([{ markdown: 'Planning\n\n- Who pays?' }, { markdown: '# Follow-up call' }]);
});
