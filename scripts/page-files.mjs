import { join } from 'node:path';
import { root } from './builds.mjs';

/**
 * Which files the pages' code is put into. By itself, the bundler makes one of everything that the same screens share:
 * some 150 small files, each of which is asked for, sent and read at every start.
 */

/** What several screens share. Packages that only some texts need, such as the colours of code, stay apart. */
const isShared = (id) => ['renderer', 'common', 'node_modules/lucide-react'].some((folder) => id.startsWith(join(root, folder)));

/** All that a module needs at once, itself included. */
function needsOf(module, context) {
  const needs = new Set([module]);
  for (const id of needs) for (const imported of context.getModuleInfo(id)?.importedIds ?? []) needs.add(imported);
  return needs;
}

/** Each file has what all of its modules need. What an earlier file has is in no later one. */
const FILES = {
  first: ['index.html'],
  start: ['application.tsx', 'pill/page.tsx'],
  frame: ['application.tsx'],
  home: ['home/home-route.tsx'],
};

export function pageFiles() {
  const names = Object.keys(FILES);
  const groups = names.map((name, index) => {
    const modules = FILES[name].map((file) => join(root, 'renderer', file));
    let needs;
    return {
      name(id, context) {
        needs ??= modules.map((module) => needsOf(module, context));
        // These themselves are files that the document and the scripts ask for.
        return needs.every((needed) => needed.has(id)) && !modules.includes(id) ? name : null;
      },
      debugName: name,
      priority: names.length - index,
    };
  });
  return { groups: [...groups, { name: 'screens', test: isShared, minShareCount: 2 }] };
}
