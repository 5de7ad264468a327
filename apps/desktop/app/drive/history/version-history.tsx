// The saved versions of a folder, or of one page in it: look at one, see what differs, and bring it back.

import { BookmarkPlus } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { FolderSnapshot } from '#shared/service/versions.ts';
import { decoded } from '#shared/text/decoded.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { formatTime } from '../../core/words/dates.ts';
import { isRtlLocale, toBcp47 } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Written } from '../../core/words/translate.ts';
import { pageNameForPath } from '../model/page-names.ts';
import { scrubberLayout, timeOf } from './scrubber-layout.ts';
import './version-history.css';
import { EmptyState, ScopeChip, SearchInput, StatusPill, Thumb, VersionBadge } from './version-pieces.tsx';
import { readPageAt, readSnapshots, restoreVersion } from './version-requests.ts';
import { VersionScrubber } from './version-scrubber.tsx';
import { standingAt, type VersionTexts, VersionView } from './version-view.tsx';
import { authorName, describeChange, failureText, groupByDate } from './version-words.ts';

export interface VersionHistoryProps {
  /** The folder's drive path, encoded as one segment. */
  folderId: string;
  folderName: string;
  folderPath: string;
  filePath?: string | null;
  fileName?: string | null;
  /** The workspace's root, where pages keep no versions. */
  atWorkspaceRoot?: boolean;
  /** Asks for a name and keeps the folder under it; `onKept` shows the new version. */
  onKeepVersion?(onKept: () => void): void;
  onRestoreComplete(): void;
  onClose(): void;
}

export function VersionHistory(props: VersionHistoryProps): ReactNode {
  const { folderId, filePath, atWorkspaceRoot, onClose } = props;
  const { t, locale } = useTranslation();
  const [snapshots, setSnapshots] = useState<FolderSnapshot[] | null>(null);
  const [scope, setScope] = useState<'file' | 'folder'>(filePath ? 'file' : 'folder');
  const [search, setSearch] = useState('');
  const [selectedId, select] = useState<string | null>(null);
  const [chosenPath, choosePath] = useState<string | null>(null);
  const [askedId, ask] = useState<string | null>(null);
  const [restoring, setRestoring] = useState<string | null>(null);
  const [restored, setRestored] = useState<{ name: string; time: Written } | null>(null);
  const [problem, setProblem] = useProblem(t('versionHistory.title'));
  const isShown = useIsShown();
  const pages = useRef(new Map<string, Promise<string>>());
  const room = useRef<HTMLDivElement>(null);

  const folderName = decoded(props.folderName);
  const nameOf = (path: string): string => pageNameForPath(path, t) || path;
  const momentOf =
    (snapshot: FolderSnapshot | undefined): Written =>
    (locale) =>
      snapshot ? restoredMoment(timeOf(snapshot.createdAt), locale) : '';

  const load = async (): Promise<void> => {
    try {
      const list = await readSnapshots(folderId);
      pages.current.clear();
      setProblem('');
      setSnapshots(list.sort((a, b) => timeOf(b.createdAt) - timeOf(a.createdAt)));
    } catch (error) {
      if (isShown()) setProblem(failureText(error) || t('versionHistory.failed'));
    }
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: read once for each folder
  useEffect(() => {
    if (!atWorkspaceRoot) void load();
  }, [folderId, atWorkspaceRoot]);

  /** The page that "file" means: the one given, or the one being looked at. */
  const inScope = useMemo(() => {
    const all = snapshots ?? [];
    const file = scope === 'file' ? (filePath ?? chosenPath) : null;
    return file ? all.filter((one) => one.changedFiles?.some(({ path }) => path === file)) : all;
  }, [snapshots, scope, filePath, chosenPath]);
  const words = search.trim().toLocaleLowerCase(locale);
  const listed = inScope.filter(
    (one) => !words || searchTextOf(one, nameOf).toLocaleLowerCase(locale).includes(words),
  );
  const selected = listed.find(({ id }) => id === selectedId) ?? listed[0];
  /** The question is about the version in view, and goes when another one is chosen. */
  const asked = selected?.id === askedId ? selected : null;
  const isAsked = asked !== null;
  // The button that was pressed goes with the question, and the version with the list of before.
  useEffect(() => (isAsked ? () => goOnIn(room.current) : undefined), [isAsked]);
  useEffect(() => {
    if (restored && snapshots) goOnIn(room.current);
  }, [restored, snapshots]);
  const changed = selected?.changedFiles?.filter(({ path }) => isHtmlName(path)) ?? [];
  const path =
    (scope === 'file' && filePath) ||
    (changed.find((file) => file.path === chosenPath) ?? changed[0])?.path ||
    null;
  const texts = useVersionTexts(folderId, snapshots, selected, path, pages.current);
  /** Of a folder, only the newest moment is as it is now: others have pages that changed since. */
  const isNow = (one: FolderSnapshot): boolean =>
    Boolean(one.isCurrent) && (scope === 'file' || one.id === snapshots?.[0]?.id);
  const points = useMemo(() => scrubberLayout(inScope), [inScope]);
  const file = filePath ?? path;

  const handleRestore = async (id: string): Promise<void> => {
    trackFeature('version.restore');
    setRestoring(id);
    setRestored(null);
    setProblem('');
    const only = scope === 'file' ? file : null;
    try {
      await restoreVersion(folderId, id, only);
      setRestored({
        name: only ? nameOf(only) : folderName,
        time: momentOf(snapshots?.find((one) => one.id === id)),
      });
      ask(null);
      select(null);
      props.onRestoreComplete();
      void load();
    } catch (error) {
      setProblem(failureText(error) || t('versionHistory.failed'));
    } finally {
      setRestoring(null);
    }
  };

  const keep = props.onKeepVersion && !atWorkspaceRoot && (
    <Button look="outline" onClick={() => props.onKeepVersion?.(() => void load().then(() => select(null)))}>
      <BookmarkPlus size={16} aria-hidden="true" />
      {t('snapshot.open')}
    </Button>
  );
  const isEmpty = atWorkspaceRoot || snapshots?.length === 0;
  return (
    <QuietDialog
      title={t('versionHistory.title')}
      subtitle={file && scope === 'file' ? nameOf(file) : folderName}
      width={isEmpty ? 480 : 1120}
      testId="version-history"
      onClose={onClose}
      footer={isEmpty && keep}
    >
      {problem && (
        <p className="vh-problem" role="alert">
          {problem}
        </p>
      )}
      {restored && (
        <p className="vh-done" role="status">
          {t('versionHistory.restored', restored)}
        </p>
      )}
      {isEmpty ? (
        <EmptyState
          title={t('versionHistory.emptyTitle')}
          body={t(atWorkspaceRoot ? 'versionHistory.rootBody' : 'versionHistory.emptyBody')}
        />
      ) : !snapshots ? (
        problem ? (
          <Button look="outline" onClick={() => void load()}>
            {t('common.retry')}
          </Button>
        ) : (
          <Skeleton w="100%" h={400} />
        )
      ) : (
        <div ref={room} className="vh-room">
          <aside className="vh-side">
            <SearchInput value={search} placeholder={t('versionHistory.search')} onChange={setSearch} />
            {file && (
              <div className="vh-scopes">
                <ScopeChip
                  label={t('versionHistory.scopeFolder')}
                  isChosen={scope === 'folder'}
                  onChoose={() => setScope('folder')}
                />
                <ScopeChip
                  label={nameOf(file)}
                  isChosen={scope === 'file'}
                  onChoose={() => {
                    choosePath(file);
                    setScope('file');
                  }}
                />
              </div>
            )}
            <div className="vh-list">
              {groupByDate(listed, t, locale).map(([day, ones]) => (
                <section key={day}>
                  <h3>{day}</h3>
                  {ones.map((one) => (
                    <button
                      key={one.id}
                      type="button"
                      className="vh-row"
                      aria-current={one.id === selected?.id || undefined}
                      onClick={() => select(one.id)}
                    >
                      <span>
                        <strong>{one.label || one.summary || formatTime(timeOf(one.createdAt), locale)}</strong>
                        {isNow(one) && <VersionBadge label={t('versionHistory.current')} />}
                      </span>
                      <small>
                        {one.label
                          ? formatTime(timeOf(one.createdAt), locale)
                          : describeChange(
                              one.changedFiles?.map((changedFile) => nameOf(changedFile.path)) ?? [],
                              one.changedFileCount ?? 0,
                              scope,
                              t,
                            )}
                        {one.author !== undefined && ` · ${authorName(one.author, t)}`}
                      </small>
                    </button>
                  ))}
                </section>
              ))}
              {!listed.length && <EmptyState title={t('versionHistory.noMatchTitle')} />}
            </div>
            {keep}
          </aside>
          {selected && (
            <div className="vh-main">
              <VersionScrubber
                points={points}
                selected={selected.id}
                isRtl={isRtlLocale(locale)}
                onSelect={(id) => {
                  setSearch('');
                  select(id);
                }}
              />
              {scope === 'folder' && changed.length > 1 && (
                <div className="vh-files">
                  {changed.map((one) => (
                    <Chip
                      small
                      key={one.path}
                      isChosen={one.path === path}
                      onClick={() => choosePath(one.path)}
                    >
                      {nameOf(one.path)} <StatusPill status={one.status} t={t} />
                    </Chip>
                  ))}
                </div>
              )}
              {path && (
                <VersionView
                  path={path}
                  texts={texts}
                  hasEarlier={snapshots.some((one) => timeOf(one.createdAt) < timeOf(selected.createdAt))}
                />
              )}
              {asked ? (
                <div className="vh-ask" role="group">
                  {path && texts && texts !== 'failed' && (
                    <Thumb html={standingAt(path, texts.page)} label={momentOf(asked)(locale)} />
                  )}
                  <div>
                    <strong>
                      {t(
                        scope === 'file' ? 'versionHistory.restoreTitle' : 'versionHistory.restoreFolderTitle',
                        {
                          name: scope === 'file' && file ? nameOf(file) : folderName,
                          time: momentOf(asked),
                        },
                      )}
                    </strong>
                    <p>{t('versionHistory.restoreBody')}</p>
                    <div className="vh-answers">
                      <Button onClick={() => ask(null)}>{t('versionHistory.back')}</Button>
                      <Button
                        look="primary"
                        autoFocus
                        busy={restoring !== null}
                        onClick={() => void handleRestore(asked.id)}
                      >
                        {t('versionHistory.restore')}
                      </Button>
                    </div>
                  </div>
                </div>
              ) : (
                !isNow(selected) && (
                  <div className="vh-answers">
                    <Button look="primary" onClick={() => ask(selected.id)}>
                      {t('versionHistory.restore')}
                    </Button>
                  </div>
                )
              )}
            </div>
          )}
        </div>
      )}
    </QuietDialog>
  );
}

/** Whoever has the keyboard nowhere goes on at the version in view. */
function goOnIn(room: HTMLElement | null): void {
  if (!room || document.activeElement !== document.body) return;
  const next =
    room.querySelector<HTMLElement>('.vh-answers button') ?? room.querySelector('.vh-row[aria-current]');
  (next as HTMLElement | null)?.focus();
}

/** The page at the selected version, at the one before it and now. Each is fetched once. */
function useVersionTexts(
  folderId: string,
  snapshots: FolderSnapshot[] | null,
  selected: FolderSnapshot | undefined,
  path: string | null,
  pages: Map<string, Promise<string>>,
): VersionTexts | 'failed' | null {
  const [texts, setTexts] = useState<{ of: string; texts: VersionTexts | 'failed' } | null>(null);
  const of = `${selected?.id} ${path}`;
  useEffect(() => {
    if (!snapshots || !selected || !path) return;
    let isWanted = true;
    const read = (one: FolderSnapshot): Promise<string> => {
      const key = `${one.id} ${path}`;
      const page = pages.get(key) ?? readPageAt(folderId, one.id, path);
      pages.set(key, page);
      page.catch(() => pages.delete(key));
      return page;
    };
    const own = snapshots.filter((one) => one.changedFiles?.some((file) => file.path === path));
    const earlier = own.find((one) => timeOf(one.createdAt) < timeOf(selected.createdAt));
    const newest = own[0];
    const isNewest = !newest || newest.id === selected.id;
    Promise.all([read(selected), earlier ? read(earlier) : null, isNewest ? null : read(newest)])
      .then(([page, before, now]): VersionTexts => ({ page, earlier: before, now }))
      .catch((): 'failed' => 'failed')
      .then((found) => isWanted && setTexts({ of, texts: found }));
    return () => {
      isWanted = false;
    };
  }, [folderId, snapshots, selected, path, pages, of]);
  return texts?.of === of ? texts.texts : null;
}

function searchTextOf(
  { label, summary, author, changedFiles }: FolderSnapshot,
  nameOf: (path: string) => string,
): string {
  const names = changedFiles?.map(({ path }) => nameOf(path)) ?? [];
  return [label, summary, author?.name, author?.displayName, ...names].join(' ');
}

function restoredMoment(time: number, locale: string): string {
  if (!Number.isFinite(time)) return '';
  return new Intl.DateTimeFormat(toBcp47(locale), {
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  }).format(time);
}
