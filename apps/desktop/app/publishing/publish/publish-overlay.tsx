// The sheet in which a folder, or one page of it, is put on the web, and looked after once it is live.
import { type ReactNode, useState } from 'react';
import type { PublishedFile, PublishProblem } from '#shared/service/publishing.ts';
import { QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { showRawFileNames } from '../../drive/model/raw-names.ts';
import { formatBytes } from '../../drive/viewer/probe-file.ts';
import { nextStepFor, requestGiveToClass } from '../give-to-class.ts';
import { Check, Info, Note, PublishSetupPanel, Warn } from '../setup/publish-setup-panel.tsx';
import { PublishSheet } from '../setup/publish-sheet.tsx';
import type { LeftoverFinding } from './leftover-text.ts';
import { NameQuestion, usePublishNameCheck } from './name-check.tsx';
import { GiveRow, NextRow, PublishedPanel } from './published-panel.tsx';
import type { PublishOverlayRequest, PublishPlace } from './requests.ts';
import { fileDisplayName } from './site-address.ts';
import { type PublishCheck, usePublishCheck } from './use-check.ts';
import { type SiteHandle, useSite } from './use-site.ts';
import { useSwitches } from './use-switches.ts';

/** What the sheet can't do by itself. Without an operation, its button isn't there. */
export interface PublishHost {
  workspaceId: string;
  /** Writes what was typed last. False when it can't be saved. */
  save(): Promise<boolean>;
  folderId(): Promise<string | null>;
  /** Runs what may give the pages another address. */
  whileMoving?<T>(change: () => Promise<T>): Promise<T>;
  /** Each closes the sheet first. */
  onShare?(): void;
  /**
   * Gets the page that the check found. Without such a page, the sheet offers neither this nor the
   * answers.
   */
  onPresent?(page: string): void;
  onAnswers?(page: string): void;
  onMakeNext?(): void;
}

export interface PublishOverlayProps extends PublishOverlayRequest {
  host: PublishHost;
  onClose(): void;
  onUnpublished?(): void;
}

/**
 * Brings the hooks together: `useSite` holds the status and runs publishing, unpublishing and the
 * new link, `usePublishCheck` tells what would go out and what is wrong with it, and `useSwitches`
 * keeps the two settings. All three work on the same `place`. What the sheet shows is derived from
 * their state on each render; its own state is only the visibility that the person has chosen.
 */
export function PublishOverlay(props: PublishOverlayProps): ReactNode {
  const { folderPath, folderName, filePath, fromFile, startVisibility, host, onClose, onUnpublished } = props;
  const { t } = useTranslation();
  const rawNames = useStore(showRawFileNames);
  const place: PublishPlace = { workspaceId: host.workspaceId, folderPath, file: filePath ?? null };
  const nameOf = (file: string) => fileDisplayName(file, folderName, { showRawFileNames: rawNames, t });
  const name = filePath ? nameOf(filePath) : folderName;
  const question = usePublishNameCheck();
  const site = useSite(place, { save: host.save, onUnpublished });
  const { status, doing } = site;
  // The last argument goes from 0 to 1 when publishing starts and back to 0 when it ends, so the
  // hook sees a new value at both moments.
  const check = usePublishCheck(place, fromFile, doing === 'publish' ? 1 : 0);
  const switches = useSwitches(place, status, host.folderId);
  // Stays undefined until somebody chooses, and goes to `site.publish` like that. Passing the
  // derived `visibility` instead would make a mere default look like a choice and override what a
  // colleague has set meanwhile.
  const [chosen, setChosen] = useState(startVisibility);
  const visibility = chosen ?? status?.visibility ?? 'public';
  const url = status?.status === 'PUBLISHED' ? status.url : null;
  // A status that couldn't be found out is also null, but it ends the waiting: the setup is shown
  // with a warning, and publishing stays possible.
  const isWaiting = status === null && !site.isUnknown;
  const hasErrors = (check.validation?.errors.length ?? 0) > 0;
  /** People see less than there is by now. */
  const isOld = url !== null && status!.changedSinceLive;
  // Decides between publishing and Done. A draft gives true; a live page without changes gives
  // false, until its visibility is switched, say from public to unlisted. The `!` holds because a
  // url only comes from a status.
  const isNew = !url || isOld || visibility !== status!.visibility;

  // An operation that the host doesn't have stays undefined, so that its button is left out. The
  // others run after onClose, as the host may open something in the sheet's place.
  const thenClose = (act?: () => void) => {
    if (!act) return undefined;
    return () => {
      onClose();
      act();
    };
  };
  const give = givenPage(props, () => {
    onClose();
    // For a whole folder this is the page from which the person set out. `givenPage` hands out the
    // callback only if one of the two exists, so the path never ends in "undefined".
    // "ws/Fair/Plan" and "index.html" give "ws/Fair/Plan/index.html".
    const path = `${folderPath}/${filePath ?? fromFile}`;
    const page = filePath ? { pageId: status?.entryPageId ?? undefined, title: name } : { title: null };
    requestGiveToClass({ filePath: path, ...page, source: 'published' });
  });
  const { page, kind } = check;
  const step = nextStepFor({
    mode: filePath ? 'file' : 'folder',
    kind,
    canMakeNext: host.onMakeNext !== undefined,
    canPresent: host.onPresent !== undefined && page !== null,
  });

  // Shown in one of two places: above the address when the live version is old, otherwise inside
  // the setup panel. The conditions exclude each other, so it never appears twice.
  const goingOut = (
    <>
      <Notes check={check} site={site} isChanged={Boolean(url && isNew)} nameOf={nameOf} />
      {!filePath && check.files.length > 0 && <Files files={check.files} />}
    </>
  );

  // The footer follows `url` and `isNew`: a draft has only Publish, a live page without changes
  // has Unpublish and Done, and a changed one has Unpublish and Publish again. Errors block
  // publishing but not unpublishing. `resetKey` changes when the status arrives and when the page
  // goes live or is taken back, for instance from "false true" to "false false" to "true false".
  return (
    <PublishSheet
      over={t(filePath ? 'publish.overPage' : 'publish.overFolder')}
      title={t(url ? 'publish.titleLive' : 'publish.title', { name })}
      onClose={onClose}
      resetKey={`${Boolean(url)} ${isWaiting}`}
      testId="publish-overlay"
      footer={
        <>
          {url && (
            <QuietGhost data-start="" disabled={doing !== null} onClick={() => void site.unpublish()}>
              {t('publish.unpublish')}
            </QuietGhost>
          )}
          {(!url || isNew) && (
            <QuietPrimary
              data-testid="publish-now"
              disabled={isWaiting || hasErrors || doing !== null}
              onClick={() => void site.publish(chosen, check.files)}
            >
              {t(doing === 'publish' ? 'publish.publishing' : url ? 'drive.publishAgain' : 'publish.publish')}
            </QuietPrimary>
          )}
          {url && !isNew && <QuietPrimary onClick={onClose}>{t('publish.done')}</QuietPrimary>}
        </>
      }
    >
      {question.ask !== null && (
        <NameQuestion name={question.ask} whileMoving={host.whileMoving} onDone={question.done} />
      )}
      {isOld && goingOut}
      {url && (
        <PublishedPanel
          url={url}
          isUnlisted={status?.visibility === 'unlisted'}
          onShare={thenClose(host.onShare)}
        >
          {step && (
            <NextRow
              step={step}
              onPresent={thenClose(page && host.onPresent ? () => host.onPresent!(page) : undefined)}
              onTry={thenClose(page && host.onAnswers ? () => host.onAnswers!(page) : undefined)}
              onMakeNext={thenClose(host.onMakeNext)}
            />
          )}
          <GiveRow onGive={give} />
        </PublishedPanel>
      )}
      {isWaiting ? (
        <Skeleton h={260} r={10} />
      ) : (
        <PublishSetupPanel
          visibility={visibility}
          onVisibility={setChosen}
          comments={switches.comments}
          analytics={switches.analytics}
          isDisabled={doing !== null}
        >
          {!isOld && goingOut}
        </PublishSetupPanel>
      )}
      {status?.token && url && (
        <div className="pb-reset">
          <span>{t('publish.resetSub')}</span>
          <QuietGhost disabled={doing !== null} onClick={() => void site.resetLink()}>
            {t('publish.resetLink')}
          </QuietGhost>
        </div>
      )}
    </PublishSheet>
  );
}

/** Of a whole folder, only the page from which the person set out can be given to a class. */
function givenPage({ filePath, fromFile }: PublishOverlayRequest, give: () => void): (() => void) | undefined {
  return filePath || fromFile ? give : undefined;
}

interface NotesProps {
  check: PublishCheck;
  site: SiteHandle;
  /** The sheet offers to publish again. */
  isChanged: boolean;
  /** What people call a file of the folder. */
  nameOf(file: string): string;
}

function Notes({ check, site, isChanged, nameOf }: NotesProps): ReactNode {
  const { t } = useTranslation();
  // Before the check has answered, both lists are empty. `isFine` therefore also asks for a
  // validation, or the sheet would say that all looks ready too early.
  const { errors = [], warnings = [] } = check.validation ?? {};
  // Only the words get the friendly file name. The keys below use the problem as it came, since
  // two files could be called the same.
  const wordsOf = ({ file, ...problem }: PublishProblem) =>
    problemWords({ ...problem, file: file && nameOf(file) }, t);
  const isFine = check.validation !== null && errors.length + warnings.length + check.leftovers.length === 0;
  return (
    <div className="pb-notes" aria-live="polite">
      {site.error && (
        <Note icon={<Warn />} tone="bad">
          {site.error}
        </Note>
      )}
      {site.isUnknown && (
        <Note icon={<Warn />} tone="warn">
          {t('publish.statusUnknown')}
        </Note>
      )}
      {isChanged && <Note icon={<Info />}>{t('publish.changedSince')}</Note>}
      {errors.map((problem) => (
        <Note key={keyOf(problem)} icon={<Warn />} tone="bad">
          {wordsOf(problem)}
        </Note>
      ))}
      {warnings.map((problem) => (
        <Note key={keyOf(problem)} icon={<Warn />} tone="warn">
          {wordsOf(problem)}
        </Note>
      ))}
      {check.leftovers.length > 0 && (
        <Note icon={<Warn />} tone="warn">
          {t('publish.leftovers')} <Leftovers findings={check.leftovers} />
        </Note>
      )}
      {isFine && !site.error && (
        <Note icon={<Check />} tone="good">
          {t('publish.looksReady')}
        </Note>
      )}
    </div>
  );
}

/**
 * The text can serve as key because `findLeftoverText` merges equal findings, whatever their case.
 * A count is only written from 2 on.
 */
function Leftovers({ findings }: { findings: readonly LeftoverFinding[] }): ReactNode {
  return findings.map(({ text, count }) => (
    <span key={text} className="pb-leftover">
      <bdi>{text}</bdi>
      {count > 1 && ` × ${count}`}
    </span>
  ));
}

/**
 * Has to be unique within the errors and within the warnings, so each list may hold a code once
 * per file. A problem without a file gives a key such as "noPages undefined", which does as well.
 */
function keyOf({ code, file }: PublishProblem): string {
  return `${code} ${file}`;
}

/**
 * Of 12 names, the first 10 are written and " …" stands for the other 2.
 */
const MOST_NAMED = 10;

function problemWords(
  { code, file, count, names = [] }: PublishProblem,
  t: ReturnType<typeof useTranslation>['t'],
): string {
  if (code === 'noPages') return t('publish.problem.noPages');
  if (code === 'onlyByLink') return t('publish.problem.onlyByLink');
  if (code === 'notFound') return t('publish.problem.notFound');
  if (code === 'noMainPage') return t('publish.problem.noMainPage');
  if (code === 'takesFiles') return t('publish.problem.takesFiles', { file: file ?? '' });
  if (code === 'fromElsewhere') {
    const more = names.length > MOST_NAMED ? ' …' : '';
    return t('publish.problem.fromElsewhere', {
      file: file ?? '',
      names: names.slice(0, MOST_NAMED).join(', ') + more,
    });
  }
  // Every code not handled above ends here, and all but `deadLinks` read as missing media. A new
  // code therefore needs its own line before this one. A count of 1 takes the singular; a missing
  // count takes the plural with 0.
  const what = code === 'deadLinks' ? 'deadLinks' : 'missingMedia';
  return t(`publish.problem.${what}_${count === 1 ? 'one' : 'other'}`, { file: file ?? '', count: count ?? 0 });
}

/**
 * Limits only the rows. The number and the size in the summary cover all the files.
 */
const MOST_FILES = 200;

/**
 * Starts open when some file has no link leading to it, so that it is noticed before it goes out.
 */
function Files({ files }: { files: readonly PublishedFile[] }): ReactNode {
  const { t } = useTranslation();
  const size = formatBytes(files.reduce((sum, file) => sum + file.size, 0));
  // 230 files leave 30 for the last row; with 200 or fewer this is zero or negative, and the row
  // is left out.
  const more = files.length - MOST_FILES;
  return (
    <details className="pb-files" open={files.some(({ isUnlinked }) => isUnlinked)}>
      <summary>
        {t(`publish.filesGoOut_${files.length === 1 ? 'one' : 'other'}`, { count: files.length, size })}
      </summary>
      <ul>
        {files.slice(0, MOST_FILES).map((file) => (
          <li key={file.path}>
            <span>
              <bdi>{file.path}</bdi>
              {file.isUnlinked && <em>{t('publish.notLinked')}</em>}
            </span>
            <span>{formatBytes(file.size)}</span>
          </li>
        ))}
        {more > 0 && <li>{t('publish.moreFiles', { count: more })}</li>}
      </ul>
    </details>
  );
}
