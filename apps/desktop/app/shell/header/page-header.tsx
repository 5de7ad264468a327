// The header's part over an open page: where it lies, its menus, whether it is saved, and who else is there. It comes with the
// first page.
import { ChevronLeft } from 'lucide-react';
import { type ReactNode, Suspense } from 'react';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { AgentGlyph } from '../../core/kit/marks/agent-glyph.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { placeInSentence, useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { friendlyDataViewName } from '../../drive/files/readable-names.ts';
import { paneTitle } from '../../editor/frame/pane-title.ts';
import { EditorBar } from '../../toolbars/bar/editor-bar.tsx';
import { useWayBackToChat } from '../chat/way-back-to-chat.ts';
import { CommentsButton } from '../open-page/comments/comments-button.tsx';
import { openFile } from '../open-page/open-file.ts';
import { openingPath } from '../open-page/open-file-path.ts';
import { besidePage } from '../open-page/page-stands.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { showDrive } from '../place/landing.ts';
import { pageScopeItems } from './page-scope-items.ts';
import { SaveStateSign } from './save-state.tsx';
import { useWindowTitle } from './window-title.ts';

const PagePeople = lazyNamed(
  besidePage(() => import('../open-page/together/page-people.tsx')),
  'PagePeople',
);

const AskVyrButton = lazyNamed(
  besidePage(() => import('../creating/panel/ask-vyr-button.tsx')),
  'AskVyrButton',
);
const PageShare = lazyNamed(
  besidePage(() => import('../sharing/page-share.tsx')),
  'PageShare',
);
const PageFileActions = lazyNamed(
  besidePage(() => import('../files/page-file-actions.tsx')),
  'PageFileActions',
);

/** `children` stand at its end, as they do over every other place. */
export function PageHeader({ children }: { children: ReactNode }): ReactNode {
  return (
    <EditorBar crumbs={<PageCrumb />} scope={pageScopeItems}>
      <PagePeople />
      <SaveStateSign />
      <Suspense fallback={null}>
        <AskVyrButton />
      </Suspense>
      <CommentsButton />
      <Suspense fallback={null}>
        <PageShare />
      </Suspense>
      {children}
    </EditorBar>
  );
}

function PageCrumb(): ReactNode {
  const { t } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const workspaceName = useShownWorkspaceName(workspace?.name ?? '');
  const opening = useStore(openingPath);
  const problem = useStore(openProblem);
  const open = useStore(openFile);
  const filePath = opening ?? open?.filePath ?? problem?.filePath;
  const title = paneTitle(filePath, t);
  // The service names the files of data views.
  const viewName = open?.filePath === filePath ? friendlyDataViewName(filePath ?? '', open?.content) : null;
  const name = viewName ?? title.leaf;
  const backToChat = useWayBackToChat(filePath);
  useWindowTitle(filePath ? name : null);
  if (!filePath) return null;
  // Of somebody else's page that doesn't open, the folders are out of reach as well.
  const isOutOfReach = problem !== null && !isInside(filePath, workspace?.slug ?? '');
  const place = isOutOfReach ? t('drive.dest.shared') : (title.context ?? workspaceName);
  const leave = () => (isOutOfReach ? showDrive('shared') : showDrive('files', folderOf(filePath)));
  return (
    <nav className="sh-crumb" aria-label={t('app.pagePlace')}>
      {backToChat ? (
        <button type="button" className="sh-crumb-place" data-testid="back-to-chat" onClick={backToChat}>
          <AgentGlyph size={17} />
          <span>{t('app.preview.backToChatLabel')}</span>
        </button>
      ) : (
        <button
          type="button"
          className="sh-crumb-place"
          onClick={() => void leave()}
          title={t('app.backTo', { place: placeInSentence(place, t) })}
        >
          <ChevronLeft size={16} aria-hidden="true" />
          <span>{place}</span>
        </button>
      )}
      <span className="sh-crumb-line" aria-hidden="true">
        /
      </span>
      <h1 className="sh-title" title={name}>
        {name}
      </h1>
      <Suspense>
        <PageFileActions />
      </Suspense>
    </nav>
  );
}

/** The folder that lists the page. A folder's main page stands for its folder. */
function folderOf(filePath: string): string {
  const folder = parentOf(filePath);
  return /\/index\.html?$/i.test(filePath) && folder.includes('/') ? parentOf(folder) : folder;
}
