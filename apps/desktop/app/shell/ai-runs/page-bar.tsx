// The bar over the open page in which Vyr is asked to change it, and what is to be seen of a change that runs.
import { type ReactNode, useMemo } from 'react';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { usePhone } from '../../core/kit/use-phone.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useFrameMenuOpen } from '../../editor/popup/frame-menu-open.ts';
import { friendlyTagLabel } from '../../editor/popup/selection-words.ts';
import { AskAttach } from '../../generation/change-bar/ask-attach.tsx';
import { PageChangeBar } from '../../generation/change-bar/change-bar.tsx';
import { DockedChangeBar } from '../../generation/change-bar/docked-bar.tsx';
import { selectionEditCallId } from '../../generation/change-bar/sending.ts';
import { type PageChangeBarState, usePageChangeBar } from '../../generation/change-bar/variant.ts';
import { PageEditCard } from '../../generation/page-edit/edit-card.tsx';
import { clearEdit, returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { PageEditScan } from '../../generation/page-edit/scan.tsx';
import { stopPageEdit } from '../../generation/page-edit/start-edit.ts';
import { usePageEditInline } from '../../generation/page-edit/use-page-edit-inline.ts';
import { showPageHistory } from '../files/history-host.tsx';
import { pathLater } from '../files/path-moves.ts';
import '../creating/held-materials.tsx';
import { mayEdit, type OpenFile } from '../open-page/open-file.ts';
import { place } from '../place/place.ts';
import { useAim } from './element/aim.ts';
import { runOnTarget } from './element/target-run.ts';
import { sendPageChange } from './page-change.ts';
import { pageEdits } from './page-edit.ts';
import { aiRunning } from './run-status.ts';

const ASKS = { doc: 5, page: 4, part: 4, sheet: 3, slides: 4 } as const;

/** Whether the person has the bar over this page. */
export function usePageBar(file: OpenFile | null): PageChangeBarState {
  const userId = useStore(session, ({ user }) => user?.id);
  const canAsk = file !== null && mayEdit(file) && aiCallOffered(selectionEditCallId());
  return usePageChangeBar(userId, { canAsk, isPrivate: inPrivateMode() });
}

export function PageBar({ file }: { file: OpenFile }): ReactNode {
  const { t } = useTranslation();
  const { show } = usePageBar(file);
  const { filePath } = file;
  const edit = usePageEditInline(pageEdits, filePath);
  const isWritten = useStore(place, (now) => !now.previewMode && !now.sourceView);
  // The menu has a field of its own for Vyr.
  const isMenuOpen = useFrameMenuOpen();
  const isRunning = useStore(aiRunning, ({ active }) => active);
  const isPhone = usePhone();
  const kind = useMemo(() => pageKindOfHtml(file.content), [file.content]);
  const { aimed, unaim } = useAim();
  const asks = aimed ? 'part' : kind;
  // What has no words of its own is named by its tag.
  const named = aimed && {
    ...aimed,
    label: aimed.label === aimed.tag ? friendlyTagLabel(aimed.tag, t) : aimed.label,
  };
  const phrases = useMemo(
    () => Array.from({ length: ASKS[asks] }, (_, at) => t(`pageChange.${asks}.${at + 1}`)),
    [t, asks],
  );
  const isScanned = edit?.scan === 'running';
  const bar = {
    filePath,
    phrases,
    attach: <AskAttach />,
    onSubmit: (prompt: string) => {
      if (!sendPageChange(prompt, filePath)) returnedRequest.set({ pagePath: filePath, prompt });
    },
    isBusy: isRunning || isScanned,
  };
  return (
    <>
      {isWritten && edit && <PageEditScan scan={edit.scan} />}
      {isWritten && edit && (
        <PageEditCard
          edit={edit}
          onStop={() => stopPageEdit(pageEdits)}
          onClose={() => clearEdit(pageEdits)}
          onHistory={() => void showPageHistory(filePath)}
        />
      )}
      {isWritten && show && (
        <div style={isMenuOpen ? { visibility: 'hidden' } : undefined}>
          {isPhone || kind === 'sheet' ? (
            <DockedChangeBar {...bar} />
          ) : (
            <PageChangeBar
              {...bar}
              aimed={named}
              onUnaim={unaim}
              onSubmitTarget={(prompt) => {
                const pathNow = pathLater(filePath);
                runOnTarget(prompt, () => returnedRequest.set({ pagePath: pathNow(), prompt }));
              }}
            />
          )}
        </div>
      )}
    </>
  );
}
