// One index serves asks and the person themself. Which folders are in it, and who may look into which of them, is told here.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { ruleForPath } from '#shared/teammate/rules/decide.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import type { ReadingProgress, SearchedFolder } from './index-thread.ts';

type Own = Pick<OwnFolder, 'path' | 'name'>;

/** A folder that is kept from others stays out, unless it lies where its person looks. */
export function searchedFolders(rules: readonly FolderRule[], own: readonly Own[]): SearchedFolder[] {
  const isOwn = (path: string) => own.some((folder) => contains(folder.path, path));
  const alone = own.filter(({ path }) => {
    const rule = ruleForPath(rules, path);
    return !rule || (!isShared(rule) && rule.path !== path);
  });
  return [
    ...rules.map((rule) => ({
      path: rule.path,
      name: rule.name,
      isOut: !isShared(rule) && !isOwn(rule.path),
    })),
    ...alone.map(({ path, name }) => ({ path, name, isOut: false })),
  ];
}

/** How far an own folder has been read, with the folders in it that others may ask, or as a part of one. */
export function progressOf(path: string, all: readonly ReadingProgress[]): ReadingProgress | null {
  const inside = all.filter((one) => contains(path, one.path));
  const parts = inside.length > 0 ? inside : all.filter((one) => contains(one.path, path)).slice(0, 1);
  if (parts.length === 0) return null;
  const sum = (count: 'indexed' | 'total') => parts.reduce((all, one) => all + one[count], 0);
  return {
    path,
    indexed: sum('indexed'),
    total: sum('total'),
    indexing: parts.some(({ indexing }) => indexing),
    error: parts.find((one) => one.path === path)?.error ?? null,
  };
}
