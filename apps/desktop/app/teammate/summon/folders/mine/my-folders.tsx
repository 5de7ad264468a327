// The person's folders: where each lies, how far it has been read, and who may ask for its files.
import { Folder, Images, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button, IconButton } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { Row } from '../../../../core/kit/rows/rows.tsx';
import { createLogger } from '../../../../core/log/logger.ts';
import type { MyFolderRow } from './folder-rows.ts';
import { sendsWords, statusWords, whereWords, whoWords } from './folder-words.ts';
import { Listening } from './listening.tsx';
import './my-folders.css';
import { readingLine, readingWords } from './reading-line.ts';
import { type MyFoldersGiven, type MyFoldersState, useMyFolders } from './use-my-folders.ts';

export interface MyFoldersProps extends MyFoldersGiven {
  locale: string;
  /** Changes who may ask for a shared folder. */
  onWho?: ((path: string) => void) | undefined;
}

const log = createLogger('teammate');

/**
 * useMyFolders holds the rows and also which one is asking, busy or newly added, and every
 * FolderRow gets that same object. The list has tabIndex -1 so that a row can hand it the focus
 * when the row itself is removed.
 */
export function MyFolders(props: MyFoldersProps): ReactNode {
  const { t, locale, tm, host, say, onWho } = props;
  const list = useMyFolders(props);
  // Summed over the shared folders in tm.state and not over list.rows, so a folder that only the
  // person searches has no part in this line.
  const summary = readingWords(readingLine(tm.state.folders), t, locale);
  return (
    <div className="fo-list" data-testid="my-folders" tabIndex={-1}>
      {list.rows.length > 0 ? (
        <div className="ds-rows">
          {list.rows.map((row) => (
            <FolderRow key={row.path} {...props} row={row} list={list} onWho={onWho} />
          ))}
        </div>
      ) : (
        <p className="fo-note">{t('teammate.folders.none')}</p>
      )}
      {list.photos && list.photos.access !== 'granted' && (
        <Row
          face={<Images size={20} aria-hidden="true" />}
          title={t('teammate.folders.photos')}
          sub={t('teammate.folders.photosLine')}
          control={
            <Button look="outline" busy={list.photos.isBusy} onClick={list.photos.allow}>
              {t('teammate.folders.photosAllow')}
            </Button>
          }
        />
      )}
      {host.mine?.add && <AddFolder t={t} host={host} rows={list.rows} onAdd={list.add} />}
      {summary && (
        <p className="fo-note" role="status">
          {summary}
        </p>
      )}
      {host.listen && <Listening t={t} listen={host.listen} say={say} />}
    </div>
  );
}

type FolderRowProps = MyFoldersProps & { row: MyFolderRow; list: MyFoldersState };

/**
 * Draws two lines, one for place and progress and one for who may ask and what goes without a
 * question. Each part may be an empty string, and filtering those out keeps a lone dot from
 * appearing.
 */
function FolderRow({ t, locale, row, list, onWho }: FolderRowProps): ReactNode {
  const { path, name, where, status, who, sends, shared } = row;
  const about = [whereWords(where, t), statusWords(status, t, locale)].filter(Boolean).join(' · ');
  // The list remembers a single path, so opening the question in one row closes it in any other.
  // Pressing the cross again sets it to null.
  const isAsked = list.confirming === path;
  const words = [whoWords(who, t, locale), sendsWords(sends, t)].filter(Boolean).join(' · ');
  const box = useRef<HTMLDivElement>(null);
  async function remove(): Promise<void> {
    // Looked up before the wait: once the row is gone, box.current is null and the way to the list
    // is lost. Afterwards the focus is moved only if it has fallen to the body, so somebody who
    // has gone on to another control is not pulled back.
    const all = box.current?.closest<HTMLElement>('.fo-list');
    await list.remove(row);
    // The row that had the keyboard may be gone.
    if (document.activeElement === document.body) all?.focus();
  }
  return (
    <div ref={box} className="fo-row" data-added={list.added === path || undefined} data-path={path}>
      <Row
        face={<Folder size={20} aria-hidden="true" />}
        title={<bdi>{name}</bdi>}
        sub={
          <>
            <span>{about}</span>
            <br />
            <span>{words}</span>
          </>
        }
        control={
          <>
            {shared && onWho && (
              <Button onClick={() => onWho(path)} aria-label={t('teammate.folders.changeOf', { folder: name })}>
                {t('teammate.folders.change')}
              </Button>
            )}
            <IconButton
              label={t('teammate.folders.remove', { folder: name })}
              aria-expanded={isAsked}
              onClick={() => list.confirm(isAsked ? null : path)}
            >
              <X size={16} />
            </IconButton>
          </>
        }
      />
      {isAsked && (
        <div className="fo-confirm" role="group" aria-label={t('teammate.folders.remove', { folder: name })}>
          <p>{t(shared ? 'teammate.folders.removeShared' : 'teammate.folders.removeMine')}</p>
          <Button look="outline" onClick={() => list.confirm(null)}>
            {t('teammate.folders.keep')}
          </Button>
          <Button look="danger" busy={list.busy === path} onClick={() => void remove()}>
            {t('teammate.folders.removeGo')}
          </Button>
        </div>
      )}
    </div>
  );
}

/** Those that everybody has stand ready; any other is picked. */
function AddFolder({ t, host, onAdd, rows }: AddFolderProps): ReactNode {
  const { mine } = host;
  // Empty until the suggestions arrive, and still empty if the first request fails. The chip for
  // picking any other folder is there in either case.
  const [offered, setOffered] = useState<readonly Pick<MyFolderRow, 'path' | 'name'>[]>([]);
  const [isBusy, setBusy] = useState(false);
  // A string is compared by its content, so the effect runs again when a folder comes or goes, but
  // not when rows is merely a new array or a folder's progress has changed.
  const paths = rows.map(({ path }) => path).join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: with other folders, others are left to offer.
  useEffect(() => {
    // Each change of paths starts a new request, and the cleanup marks the old one as outdated. A
    // slow earlier answer then can't offer a folder that has been added since.
    let isShown = true;
    mine?.suggestions?.().then(
      (folders) => isShown && setOffered(folders),
      (error) => log.warn('[my-folders] suggestions failed', { code: errCode(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [mine, paths]);
  // With a path it adds the folder offered on a chip, and without one it leaves the choice to
  // onAdd. All chips are disabled until onAdd is done, so a second press can't start another
  // addition meanwhile.
  async function add(path?: string): Promise<void> {
    setBusy(true);
    await onAdd(path);
    setBusy(false);
  }
  return (
    <div className="fo-add" role="group" aria-label={t('teammate.folders.add')} data-testid="my-folders-add">
      <span>{t('teammate.folders.add')}</span>
      {offered.map(({ path, name }) => (
        <Chip key={path} disabled={isBusy} onClick={() => void add(path)}>
          {name}
        </Chip>
      ))}
      <Chip disabled={isBusy} onClick={() => void add()}>
        {t('teammate.folders.addOther')}
      </Chip>
    </div>
  );
}

interface AddFolderProps extends Pick<MyFoldersProps, 't' | 'host'> {
  /**
   * Only the paths are used, to notice when the suggestions have to be asked for again.
   */
  rows: readonly MyFolderRow[];
  onAdd: MyFoldersState['add'];
}
