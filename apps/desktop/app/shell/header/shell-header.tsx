// The bar above everything: the way home and, over an open page, where it lies and whether it is saved.
import { ChevronLeft } from 'lucide-react';
import { type ReactNode, Suspense, useEffect } from 'react';
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { useBranding } from '../../core/account/branding.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { AgentGlyph } from '../../core/kit/marks/agent-glyph.tsx';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { HelpEntry } from '../../drive/files/new-folder/help-entry.tsx';
import { paneTitle } from '../../editor/frame/pane-title.ts';
import { EditorBar } from '../../toolbars/bar/editor-bar.tsx';
import { useWayBackToChat } from '../chat/way-back-to-chat.ts';
import { NotificationBell } from '../notifications/notification-bell.tsx';
import { CommentsButton } from '../open-page/comments/comments-button.tsx';
import { openFile } from '../open-page/open-file.ts';
import { openingPath } from '../open-page/open-file-path.ts';
import { openProblem } from '../open-page/problem/open-problem.ts';
import { PagePeople } from '../open-page/together/page-people.tsx';
import { showDrive } from '../place/landing.ts';
import type { ShellChrome } from '../place/shell-chrome.ts';
import { AccountButton } from '../session/account-button.tsx';
import { pageScopeItems } from './page-scope-items.ts';
import { PrivateModeSwitch } from './private-mode-switch.tsx';
import { SaveStateSign } from './save-state.tsx';
import './shell-header.css';

const DriveTopBar = lazyNamed(
  () => import('../../drive/browser/top-bar/drive-top-bar.tsx'),
  'DriveTopBar',
  AccountButton,
);
const AskVyrButton = lazyNamed(() => import('../creating/panel/ask-vyr-button.tsx'), 'AskVyrButton');
const PageShare = lazyNamed(() => import('../sharing/page-share.tsx'), 'PageShare');
const PageFileActions = lazyNamed(() => import('../files/page-file-actions.tsx'), 'PageFileActions');
const DriveSearch = lazyNamed(() => import('../files/drive-search.tsx'), 'DriveSearch');

interface ShellHeaderProps {
  chrome: ShellChrome;
  /** Stands at its start. */
  lead?: ReactNode;
  inert?: boolean;
}

export function ShellHeader({ chrome, lead, inert }: ShellHeaderProps): ReactNode {
  const { t } = useTranslation();
  return (
    <header className="sh-bar" inert={inert}>
      {lead}
      <button type="button" className="sh-home" onClick={() => void showDrive('files')} title={t('app.home')}>
        <span className="sh-mark" aria-hidden="true" />
        <span className="sh-name">
          <BrandWordmark />
        </span>
      </button>
      {chrome.pageCrumb ? (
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
          <HelpAndNews />
          <AccountButton />
        </EditorBar>
      ) : (
        <>
          <span className="sh-space" />
          <DriveTopBar
            search={(foldBack) => <DriveSearch foldBack={foldBack} />}
            privateMode={<PrivateModeSwitch />}
            bell={<HelpAndNews />}
            account={<AccountButton />}
          />
        </>
      )}
    </header>
  );
}

/** On this computer, nobody else reads what is asked: there are the tutorials. */
function HelpAndNews(): ReactNode {
  return (
    <HelpEntry href={isLocalContext() ? '/tutorials' : '/support'}>
      <NotificationBell />
    </HelpEntry>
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
  const backToChat = useWayBackToChat();
  useWindowTitle(filePath ? title.leaf : null);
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
          title={t('app.backTo', { place })}
        >
          <ChevronLeft size={16} aria-hidden="true" />
          <span>{place}</span>
        </button>
      )}
      <span className="sh-crumb-line" aria-hidden="true">
        /
      </span>
      <h1 className="sh-title" title={title.leaf}>
        {title.leaf}
      </h1>
      <Suspense>
        <PageFileActions />
      </Suspense>
    </nav>
  );
}

/** The window is called after the page or file that it shows. */
export function useWindowTitle(page: string | null): void {
  const { name } = useBranding();
  useEffect(() => {
    document.title = page ? `${page} – ${name}` : name;
    return () => {
      document.title = name;
    };
  }, [page, name]);
}

/** The folder that lists the page. A folder's main page stands for its folder. */
function folderOf(filePath: string): string {
  const folder = parentOf(filePath);
  return /\/index\.html?$/i.test(filePath) && folder.includes('/') ? parentOf(folder) : folder;
}
