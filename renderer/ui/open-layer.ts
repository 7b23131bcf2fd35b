/** Finds open menus and dialogs, but not those that are just closing. */
export const OPEN_LAYER = ':is([role="menu"], [role="dialog"], [role="alertdialog"]):not([data-state="closed"], [data-state="leaving"])';
