import { later } from '../rows.ts';

export const recaps = {
  recap: {
    resolveListeningChat: later.request(),
    fetchList: later.request(),
    recapNow: later.request(),
    fetchRoutineList: later.request(),
    fetchRoutineStarters: later.request(),
    fetchRoutineResults: later.request(),
    readForEdit: later.request(),
    edit: later.request(),
  },
};
