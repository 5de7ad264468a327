// Opens the tools of a document: from its menus, or because the page asks for one. One is open at a time, and each comes with
// its first opening.
import { type ReactNode, Suspense, useCallback, useEffect, useState } from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import type { DocUiMessage, DocUiRequest } from '#shared/frame/doc-ui-message.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { onDocUi } from '../../editor/reports/frame-reports.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { useDocImageRotate } from './image-rotate.ts';
import { followInput } from './keyboard-inside.ts';
import { openInNextPage, toolOfNextPage } from './next-page-tool.ts';

export interface DocumentToolProps {
  page: DeskPage;
  doors: ToolDoors;
  /** What the page said when it asked for the tool. */
  message: DocUiMessage;
  onClose(): void;
}

/** What the tools need of the shell. */
export interface ToolDoors {
  /** The person's name, for what they suggest. */
  author: string;
  /** The documents of the workspace, without the open one. */
  otherDocuments(): Promise<{ path: string; name: string }[]>;
  readPage(path: string): Promise<string>;
  /** How the service knows the open page; null on this computer, and while it doesn't. */
  pageId(): string | null;
  /** Saves a new document beside the open one, under a free name, and opens it. */
  openBeside(name: string, html: string): Promise<void>;
  openPage(path: string): void;
}

const TOOLS: Partial<Record<DocUiRequest, (props: DocumentToolProps) => ReactNode>> = {
  citations: lazyNamed(() => import('./citations/citations-panel.tsx'), 'CitationsPanel'),
  suggestions: lazyNamed(() => import('./suggestions-panel.tsx'), 'SuggestionsPanel'),
  signature: lazyNamed(() => import('./signing/signature-tool.tsx'), 'SignatureTool'),
  emailFile: lazyNamed(() => import('./activity/email-dialogs.tsx'), 'EmailFileDialog'),
  emailCollaborators: lazyNamed(() => import('./activity/email-dialogs.tsx'), 'EmailPeopleDialog'),
  notifySettings: lazyNamed(() => import('./activity/notify-dialog.tsx'), 'NotifyDialog'),
  activity: lazyNamed(() => import('./activity/activity-dialog.tsx'), 'ActivityDialog'),
  tasks: lazyNamed(() => import('./tasks-panel.tsx'), 'TasksPanel'),
  compare: lazyNamed(() => import('./compare/compare-dialog.tsx'), 'CompareDialog'),
  translate: lazyNamed(() => import('./translation/translate-dialog.tsx'), 'TranslateDialog'),
  dictate: lazyNamed(() => import('./dictation/dictation-bar.tsx'), 'DictationBar'),
};

/** They hear the page themselves from their first message on. */
const ProofCards = lazyNamed(() => import('./proofing/use-doc-proofread.tsx'), 'ProofCards');

export function DocumentTools({ page, doors }: Pick<DocumentToolProps, 'page' | 'doors'>): ReactNode {
  const { t } = useTranslation();
  const [open, setOpen] = useState<{ name: DocUiRequest; message: DocUiMessage } | null>(() => {
    const name = toolOfNextPage(page.filePath);
    return name && { name, message: {} };
  });
  const [proofing, setProofing] = useState<DocUiMessage | null>(null);
  const close = useCallback(() => setOpen(null), []);
  useEffect(() => {
    openInNextPage(null);
  }, []);
  useEffect(followInput, []);
  const folderPath = parentOf(page.filePath);
  // It comes late: by then the keyboard may be elsewhere.
  const send = (command: CommandName, value: string) => void page.send('toolbar:action', { command, value });
  useDocImageRotate({ send, wsSlug: folderPath.split('/')[0]!, folderPath, t });
  useEffect(
    () =>
      onDocUi((message) => {
        const { open: name, matches } = message;
        if (matches)
          showToast(t(matches === 1 ? 'docfmt.matches_one' : 'docfmt.matches_other', { count: matches }));
        if (name && TOOLS[name]) setOpen({ name, message });
        if (name !== 'proofread' && name !== 'define') return;
        // Until the cards are there, what the person asked for goes before the check that runs by itself.
        setProofing((first) => (first && message.auto ? first : message));
        if (!message.auto) setOpen(null);
      }),
    [t],
  );
  const Tool = open && TOOLS[open.name];
  return (
    <>
      <Suspense>
        {Tool && <Tool key={open.name} page={page} doors={doors} message={open.message} onClose={close} />}
      </Suspense>
      <Suspense>{proofing && <ProofCards first={proofing} path={page.filePath} />}</Suspense>
    </>
  );
}
