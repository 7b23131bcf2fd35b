import type { LanguageRegistration } from 'shiki/core';

/** The languages that code blocks can be coloured in. */

export interface LanguageEntry {
  readonly id: string;
  /** What a block may call the language. */
  readonly aliases: readonly string[];
  readonly load: () => Promise<{ readonly default: LanguageRegistration[] }>;
}

export const LANGUAGE_ENTRIES: readonly LanguageEntry[] = [
  { id: 'typescript', aliases: ['typescript', 'ts'], load: () => import('shiki/langs/typescript.mjs') },
  { id: 'tsx', aliases: ['tsx'], load: () => import('shiki/langs/tsx.mjs') },
  { id: 'javascript', aliases: ['javascript', 'js'], load: () => import('shiki/langs/javascript.mjs') },
  { id: 'jsx', aliases: ['jsx'], load: () => import('shiki/langs/jsx.mjs') },
  { id: 'html', aliases: ['html'], load: () => import('shiki/langs/html.mjs') },
  { id: 'css', aliases: ['css'], load: () => import('shiki/langs/css.mjs') },
  { id: 'scss', aliases: ['scss'], load: () => import('shiki/langs/scss.mjs') },
  { id: 'less', aliases: ['less'], load: () => import('shiki/langs/less.mjs') },
  { id: 'vue', aliases: ['vue'], load: () => import('shiki/langs/vue.mjs') },
  { id: 'svelte', aliases: ['svelte'], load: () => import('shiki/langs/svelte.mjs') },
  { id: 'json', aliases: ['json'], load: () => import('shiki/langs/json.mjs') },
  { id: 'yaml', aliases: ['yaml', 'yml'], load: () => import('shiki/langs/yaml.mjs') },
  { id: 'toml', aliases: ['toml'], load: () => import('shiki/langs/toml.mjs') },
  { id: 'xml', aliases: ['xml'], load: () => import('shiki/langs/xml.mjs') },
  { id: 'markdown', aliases: ['markdown', 'md'], load: () => import('shiki/langs/markdown.mjs') },
  { id: 'sql', aliases: ['sql'], load: () => import('shiki/langs/sql.mjs') },
  { id: 'graphql', aliases: ['graphql', 'gql'], load: () => import('shiki/langs/graphql.mjs') },
  { id: 'dockerfile', aliases: ['dockerfile', 'docker'], load: () => import('shiki/langs/dockerfile.mjs') },
  { id: 'bash', aliases: ['bash', 'sh', 'shell', 'zsh', 'shellscript'], load: () => import('shiki/langs/bash.mjs') },
  { id: 'powershell', aliases: ['powershell', 'ps', 'ps1'], load: () => import('shiki/langs/powershell.mjs') },
  { id: 'python', aliases: ['python', 'py'], load: () => import('shiki/langs/python.mjs') },
  { id: 'ruby', aliases: ['ruby', 'rb'], load: () => import('shiki/langs/ruby.mjs') },
  { id: 'php', aliases: ['php'], load: () => import('shiki/langs/php.mjs') },
  { id: 'perl', aliases: ['perl', 'pl'], load: () => import('shiki/langs/perl.mjs') },
  { id: 'lua', aliases: ['lua'], load: () => import('shiki/langs/lua.mjs') },
  { id: 'r', aliases: ['r'], load: () => import('shiki/langs/r.mjs') },
  { id: 'julia', aliases: ['julia', 'jl'], load: () => import('shiki/langs/julia.mjs') },
  { id: 'groovy', aliases: ['groovy'], load: () => import('shiki/langs/groovy.mjs') },
  { id: 'go', aliases: ['go', 'golang'], load: () => import('shiki/langs/go.mjs') },
  { id: 'rust', aliases: ['rust', 'rs'], load: () => import('shiki/langs/rust.mjs') },
  { id: 'c', aliases: ['c'], load: () => import('shiki/langs/c.mjs') },
  { id: 'cpp', aliases: ['cpp', 'c++', 'cc', 'cxx'], load: () => import('shiki/langs/cpp.mjs') },
  { id: 'csharp', aliases: ['csharp', 'cs', 'c#'], load: () => import('shiki/langs/csharp.mjs') },
  { id: 'objective-c', aliases: ['objective-c', 'objc', 'objectivec'], load: () => import('shiki/langs/objective-c.mjs') },
  { id: 'zig', aliases: ['zig'], load: () => import('shiki/langs/zig.mjs') },
  { id: 'nim', aliases: ['nim'], load: () => import('shiki/langs/nim.mjs') },
  { id: 'solidity', aliases: ['solidity', 'sol'], load: () => import('shiki/langs/solidity.mjs') },
  { id: 'java', aliases: ['java'], load: () => import('shiki/langs/java.mjs') },
  { id: 'kotlin', aliases: ['kotlin', 'kt'], load: () => import('shiki/langs/kotlin.mjs') },
  { id: 'scala', aliases: ['scala'], load: () => import('shiki/langs/scala.mjs') },
  { id: 'swift', aliases: ['swift'], load: () => import('shiki/langs/swift.mjs') },
  { id: 'dart', aliases: ['dart'], load: () => import('shiki/langs/dart.mjs') },
  { id: 'haskell', aliases: ['haskell', 'hs'], load: () => import('shiki/langs/haskell.mjs') },
  { id: 'elixir', aliases: ['elixir', 'ex', 'exs'], load: () => import('shiki/langs/elixir.mjs') },
  { id: 'erlang', aliases: ['erlang', 'erl'], load: () => import('shiki/langs/erlang.mjs') },
  { id: 'clojure', aliases: ['clojure', 'clj'], load: () => import('shiki/langs/clojure.mjs') },
  { id: 'fsharp', aliases: ['fsharp', 'fs', 'f#'], load: () => import('shiki/langs/fsharp.mjs') },
  { id: 'ocaml', aliases: ['ocaml', 'ml'], load: () => import('shiki/langs/ocaml.mjs') },
];

export const LANGUAGE_ALIASES: ReadonlyMap<string, string> = new Map(
  LANGUAGE_ENTRIES.flatMap(({ id, aliases }) => aliases.map((alias) => [alias, id] as const)),
);

export const normalizedLanguage = (language: string): string | undefined => LANGUAGE_ALIASES.get(language.toLowerCase());
