// The answers that people have given, over whatever is on screen, or docked in the workspace's data place.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';
import { isLocalContext } from '../../core/host/host.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { CollectingPages } from '../../responses/screen/collecting-pages.tsx';
import { NothingToShow } from '../../responses/screen/nothing-to-show.tsx';
import { PublishAnalytics } from '../../responses/screen/publish-analytics.tsx';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { responsesDock } from './data-place.ts';
import { loopPageOf } from './loop-page.ts';
import { openResponsesFromTree } from './open-responses.ts';
import { onCreatePages, onPublish, onTryPage } from './pages-from-answers.ts';
import { showScope } from './reopen-responses.ts';
import { openResponsesForPage, type ResponsesView } from './responses-view.ts';
import { resolveSourcePage } from './source-page.ts';

export function ResponsesScreen(props: OverlayProps<ResponsesView>): ReactNode {
  const dock = useStore(responsesDock);
  const screen = <Answers {...props} isDocked={dock !== null} />;
  return dock ? createPortal(screen, dock) : screen;
}

function Answers({ about, onClose, isDocked }: OverlayProps<ResponsesView> & { isDocked: boolean }): ReactNode {
  const frame = { isDocked, onClose };
  if (about.type === 'empty') {
    const { responsesEmpty, filePath } = about;
    const openPage = (): void => {
      onClose();
      void handleOpenFilePath(filePath, { explicit: true });
    };
    const nothing = <NothingToShow {...frame} why={responsesEmpty} filePath={filePath} onOpenPage={openPage} />;
    return responsesEmpty === 'no-answers' ? (
      <BeforeAnswers filePath={filePath}>{nothing}</BeforeAnswers>
    ) : (
      nothing
    );
  }
  if (isLocalContext() && about.type !== 'page') {
    const folder = about.type === 'folder' ? { folderPath: about.folderPath, name: about.name } : {};
    return <CollectingPages {...frame} {...folder} onOpen={(path) => void openResponsesFromTree(path)} />;
  }
  return <ScopeScreen {...frame} about={about} />;
}

/** A page that collects answers has its own screen before the first one has come; `children` where it can't be found. */
function BeforeAnswers({ filePath, children }: { filePath: string; children: ReactNode }): ReactNode {
  const [isLost, setLost] = useState(false);
  useEffect(() => {
    let isWanted = true;
    void resolveSourcePage(filePath).then((page) => {
      if (!isWanted) return;
      if (page) openResponsesForPage(page, filePath);
      else setLost(true);
    });
    return () => {
      isWanted = false;
    };
  }, [filePath]);
  return isLost && children;
}

function ScopeScreen({
  about,
  isDocked,
  onClose,
}: {
  about: Exclude<ResponsesView, { type: 'empty' }>;
  isDocked: boolean;
  onClose(): void;
}): ReactNode {
  const { type, id } = about;
  const filePath = 'filePath' in about ? about.filePath : undefined;
  // After a reload the page is opened behind its responses.
  const isOpen = useStore(openFile, (file) => file !== null && file.filePath === filePath);
  const host = useMemo(
    () => ({
      filePath,
      onClose,
      ...(type === 'page' && { onPublish, onCreatePages }),
      ...(type === 'page' && filePath && { onTryPage, ...(isOpen && { loopPage: loopPageOf(id, filePath) }) }),
    }),
    [filePath, type, id, isOpen, onClose],
  );
  const scope = useMemo(() => ({ type, id }), [type, id]);
  const key = `${type}:${id}`;
  return <PublishAnalytics key={key} scope={scope} host={host} isDocked={isDocked} onFollow={showScope} />;
}
