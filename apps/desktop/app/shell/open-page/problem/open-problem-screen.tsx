// Stands in the place of a page that cannot be opened: it says why, and what can be done about it.
import { type ReactNode, useEffect } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { statusOf } from '../../../core/service/network-error.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { onAuthChange } from '../../../core/session/auth-token.ts';
import { session } from '../../../core/session/session.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { draftDisplayName, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { onRebuild } from '../../commands/ai-doors.ts';
import { offersAiCreate } from '../../creating/drive-create.ts';
import { pendingPrompt } from '../../creating/flow/pending-prompt.ts';
import { pageMade } from '../../files/new-page.ts';
import { showDrive } from '../../place/landing.ts';
import { openPageNoAccess } from '../../session/no-access.ts';
import { handleOpenFilePath } from '../open-file-path.ts';
import { makeOfKeptDraft } from '../saving/kept-draft.ts';
import { makeOwnPage } from '../saving/own-page.ts';
import { KeptWords } from './kept-words.tsx';
import { openAddressAfresh } from './open-afresh.ts';
import { type OpenProblem, openProblem } from './open-problem.ts';
import { versionPageLabel } from './page-label.ts';
import { type ProblemCopy, ProblemSheet } from './problem-sheet.tsx';
import { RequestAccess } from './request-access.tsx';
import { useUnbuiltCheck } from './unbuilt-check.ts';

/**
 * Shows either the form that asks for access, when openPageNoAccess gives a context, or the
 * general sheet with its buttons. The hooks all run before that choice, since React needs them in
 * the same order at each render.
 */
export function OpenProblemScreen({ problem }: { problem: OpenProblem }): ReactNode {
  const { t } = useTranslation();
  const copy = useCopy(problem);
  const user = useStore(session, (now) => now.user);
  const fileName = draftDisplayName(problem.filePath);
  const anew = useAction(
    'make a page of a draft',
    () => makeAnew(problem),
    t('save.restoreDraftFailed', { fileName }),
  );
  useUnbuiltCheck(problem, openProblem.update, pendingPrompt);

  // The read may have failed only because the session had ended.
  useEffect(
    () => onAuthChange((token) => void (token && problem.kind === 'network' && retry(problem))),
    [problem],
  );

  // KeptWords looks for itself whether the draft holds more than the file, and draws nothing if
  // not. The element is made once and placed in whichever of the two screens is shown.
  const kept = problem.kind === 'noaccess' && <KeptWords filePath={problem.filePath} />;
  const context = isLocalContext() ? null : openPageNoAccess();
  if (context) {
    // A change of user or link gives a new key, so RequestAccess is mounted afresh and carries no
    // state from one person or page over to another.
    const key = `${user?.id} ${context.link}`;
    // The console's links lead here for every page of somebody else's.
    const isStaff = user?.isAdmin || user?.isSupport;
    const words = isStaff ? { ...copy, body: t('openProblem.noAccessStaffBody') } : copy;
    return (
      <RequestAccess
        key={key}
        context={context}
        copy={words}
        onRetry={() => void openAddressAfresh()}
        onGoToFiles={goToFiles}
      >
        {kept}
      </RequestAccess>
    );
  }
  // This flag and the next two each need a different kind of problem, so at most one of them is
  // true. That leaves one primary button: for 'network' it is the retry and the way to the files
  // is outlined, while for 'noaccess' the way to the files is itself primary.
  const canRetry = problem.kind === 'network';
  const canRebuild = problem.kind === 'unbuilt' && offersAiCreate();
  // Somebody else has deleted the page while this window was cut off.
  const isKept = problem.kind === 'notfound' && readDraft(problem.filePath) !== null;
  // The request is quoted only when it says more than the file name does.
  return (
    <ProblemSheet kind={problem.kind} copy={copy}>
      {problem.request && problem.request !== problem.fileName && <blockquote>{problem.request}</blockquote>}
      {kept}
      {isKept && <p role="status">{anew.failure ?? t('openProblem.kept')}</p>}
      <div className="op-actions">
        {isKept && (
          <Button look="primary" busy={anew.isBusy} onClick={() => void anew.run()}>
            {t('openProblem.makeOfKept')}
          </Button>
        )}
        {canRetry && (
          <Button look="primary" onClick={() => retry(problem)}>
            {t('common.retry')}
          </Button>
        )}
        {canRebuild && (
          <Button look="primary" onClick={() => void onRebuild(problem.request)}>
            {t('openProblem.rebuild')}
          </Button>
        )}
        <Button look={canRetry || canRebuild || isKept ? 'outline' : 'primary'} onClick={goToFiles}>
          {t('openProblem.toFiles')}
        </Button>
      </div>
    </ProblemSheet>
  );
}

const WORDS = { noaccess: 'noAccess', unbuilt: 'unbuilt', notfound: 'notFound', network: 'network' } as const;

/** The words of a problem, in the person's language. */
export function useCopy({ kind, filePath, fileName }: OpenProblem): ProblemCopy {
  const { t } = useTranslation();
  // A kind without an entry in WORDS gets the words for a network problem.
  const word = WORDS[kind] ?? 'network';
  // The workspace is cut off at the first slash: 'ws/Plans/lost.html' becomes 'Plans/lost.html'.
  // Without a slash indexOf gives -1, so the slice starts at 0 and keeps the whole path. If
  // nothing is left, as with 'ws/', the file name is used.
  const name = versionPageLabel({
    file: filePath.slice(filePath.indexOf('/') + 1) || fileName,
    atWorkspaceRoot: true,
    publicHomepage: t('openProblem.publicHomepage'),
  });
  // Without a file name the title falls back to its unnamed form, except for 'noAccess', which
  // uses the named one in either case.
  const isNamed = fileName !== '' || word === 'noAccess';
  const banners = {
    noAccess: t('openProblem.noAccessBanner'),
    unbuilt: t('openProblem.unbuiltTitleUnnamed'),
    notFound: t('fileOpen.errorNotFound', { fileName }),
    network: t('fileOpen.errorNetwork', { fileName }),
  };
  return {
    title: isNamed ? t(`openProblem.${word}Title`, { name }) : t(`openProblem.${word}TitleUnnamed`),
    body: t(`openProblem.${word}Body`),
    banner: banners[word],
  };
}

/**
 * A path that is no HTML name goes through the address, an HTML page is opened directly, and
 * without a path only a reload is left.
 */
function retry({ filePath }: OpenProblem): void {
  // The address may name a folder as well.
  if (filePath && !isHtmlName(filePath)) void openAddressAfresh();
  else if (filePath)
    void handleOpenFilePath(filePath, { keepAddress: true, explicit: true, forceEditMode: true });
  else location.reload();
}

/**
 * First tries to write the draft back to its old path. If the service answers 403 or 404, the
 * words go into a page of the person's own instead, and the steps after the catch are skipped
 * because they concern the old path. Any other error is thrown on, so that useAction can show the
 * failure and the button can be pressed again.
 */
async function makeAnew({ filePath }: OpenProblem): Promise<void> {
  try {
    await makeOfKeptDraft(filePath);
  } catch (error) {
    // To somebody who may not see it any more, a page can seem to be gone.
    if (!NOT_THEIRS.includes(statusOf(error) ?? 0)) throw error;
    return makeOwnPage(filePath);
  }
  // Reached only after the write has succeeded, so no page is announced or opened that doesn't
  // exist.
  pageMade(filePath);
  await handleOpenFilePath(filePath, { keepAddress: true, explicit: true, forceEditMode: true });
}

/**
 * An error without a status counts as 0 in the check above and so is not in this list: a lost
 * connection never leads to a second page elsewhere.
 */
const NOT_THEIRS = [403, 404];

function goToFiles(): void {
  void showDrive('files');
}
