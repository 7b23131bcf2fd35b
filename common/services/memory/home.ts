import { int64, map, message, type Of, optional, plain, repeated, string } from '../../messages.ts';

/** What the assistant remembers, in one answer. Fields that end in "Json" each carry a JSON text, which nobody reads on the way. */

export const MemoryDataMemoryHomeRequest = message('MemoryDataMemoryHomeRequest', {
  timezone: plain(1, string),
  include: repeated(2, string),
  recentLimit: plain(3, int64),
});
export type MemoryDataMemoryHomeRequest = Of<typeof MemoryDataMemoryHomeRequest>;

export const MemoryDataMemoryCount = message('MemoryDataMemoryCount', {
  total: optional(1, int64),
  /** By the key of a directory. */
  breakdown: map(2, int64),
});
export type MemoryDataMemoryCount = Of<typeof MemoryDataMemoryCount>;

export const MemoryDataMemoryDirectory = message('MemoryDataMemoryDirectory', {
  key: plain(1, string),
  title: optional(2, string),
  subtitle: optional(3, string),
  count: optional(4, int64),
  badge: optional(5, string),
  updatedAt: optional(6, int64),
});
export type MemoryDataMemoryDirectory = Of<typeof MemoryDataMemoryDirectory>;

export const MemoryDataMemoryHome = message('MemoryDataMemoryHome', {
  timezone: plain(1, string),
  generatedAt: plain(2, int64),
  memoryCount: optional(3, MemoryDataMemoryCount),
  searchJson: plain(4, string),
  directories: repeated(5, MemoryDataMemoryDirectory),
  recentJson: repeated(6, string),
  suggestionsJson: repeated(7, string),
});
export type MemoryDataMemoryHome = Of<typeof MemoryDataMemoryHome>;
