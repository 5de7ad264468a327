// The small sign in the header that says whether the open page is saved.
import type { ReactNode } from 'react';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { unkeptDrafts } from '../../drive/files/drafts/page-draft.ts';
import { type SaveChipLabels, saveChipCopy } from '../../editor/status/save-chip.ts';
import { AlertIcon, CloudCheckIcon, CloudOffIcon } from '../../toolbars/bar/save-glyphs.tsx';
import { livePage } from '../open-page/live-page.ts';
import { mayEdit, openFile } from '../open-page/open-file.ts';
import { runSave } from '../open-page/saving/run-save.ts';
import { saveState } from '../open-page/saving/save-status.ts';

export function SaveStateSign(): ReactNode {
  const { t } = useTranslation();
  const { status, cause } = useStore(saveState);
  // Whoever only reads saves nothing.
  const isDirty = useStore(openFile, (file) => (file && mayEdit(file) ? file.isDirty : null));
  const path = useStore(openFile, (file) => file?.filePath ?? '');
  // This bears on the hint alone: whether the sign shows, and with which words, doesn't depend on
  // it.
  const isOnlyHere = useStore(unkeptDrafts, (paths) => paths.has(path));
  // Null means that no file is open or that the person may not edit it. False goes on, since a
  // saved page has a sign as well.
  if (isDirty === null) return null;
  // Between two saves the page holds more than its file does.
  const chip = saveChipCopy(status === 'saved' && isDirty ? 'saving' : status, cause);
  // Some states may have no words at all, and then nothing is drawn. A status of `saved` on a page
  // with newer changes was asked for as `saving`, so the sign doesn't claim too much while the
  // person types.
  if (!chip) return null;
  const content = (
    <>
      <ChipIcon tone={chip.tone} />
      <span className="sh-save-long">{t(chip.labelKey)}</span>
      <span className="sh-save-short">{t(chip.shortLabelKey)}</span>
    </>
  );
  // Both forms below take the same attributes. The hint about a draft that is only here replaces
  // the usual one just where pressing can do something about it.
  const shared = {
    className: 'sh-save',
    'data-tone': chip.tone,
    'data-testid': 'save-state',
    title: t(chip.actionable && isOnlyHere ? 'saveStatus.onlyHereHint' : chip.hintKey),
  };
  if (!chip.actionable) return <span {...shared}>{content}</span>;
  return (
    // Pressing it leaves the caret where it is in the page.
    <button type="button" {...shared} onMouseDown={(event) => event.preventDefault()} onClick={saveAgain}>
      {content}
    </button>
  );
}

/**
 * The page is looked up at the press and not while rendering, so what gets saved is the page that
 * is live at that moment. Without one, the press does nothing.
 */
function saveAgain(): void {
  const page = livePage();
  if (page) void runSave(page);
}

/**
 * Tones without a sign of their own fall through to the cloud with the check; `busy` gets that one
 * too, in its saving phase.
 */
function ChipIcon({ tone }: { tone: SaveChipLabels['tone'] }): ReactNode {
  if (tone === 'warn') return <CloudOffIcon />;
  if (tone === 'error') return <AlertIcon />;
  return <CloudCheckIcon phase={tone === 'busy' ? 'saving' : undefined} />;
}
