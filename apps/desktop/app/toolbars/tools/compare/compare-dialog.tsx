// Chooses another document of the workspace. What it says differently stands as suggestions in a new document beside this one.

import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { searchedName } from '#shared/text/searched-name.ts';
import { QuietDialog, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { openInNextPage } from '../next-page-tool.ts';
import { compareDocuments } from './compare-documents.ts';

type Documents = Awaited<ReturnType<DocumentToolProps['doors']['otherDocuments']>>;

const MOST_SHOWN = 60;

export function CompareDialog({ page, doors, onClose }: DocumentToolProps): ReactNode {
  const { t } = useTranslation();
  useKeyboardReturn();
  const [documents, setDocuments] = useState<Documents | null>(null);
  const [query, setQuery] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [isUnread, setUnread] = useState(false);
  const read = useCallback(() => {
    setUnread(false);
    void doors.otherDocuments().then(setDocuments, () => setUnread(true));
  }, [doors]);
  useEffect(read, [read]);
  const closed = useRef<AbortController>(null);
  useEffect(() => () => closed.current?.abort(), []);
  const wanted = searchedName(query);
  const shown = documents?.filter(({ name }) => searchedName(name).includes(wanted)).slice(0, MOST_SHOWN);

  const compare = async ({ path, name }: Documents[number]) => {
    setBusy(true);
    const { signal } = (closed.current = new AbortController());
    try {
      const other = await doors.readPage(path);
      await flushEditorWriting();
      const math = other.includes('data-lx-equation') && (await import('#shared/math/tex-to-mathml.ts'));
      if (signal.aborted) return;
      const draw = math ? math.equationHtml : null;
      const { html, changes } = compareDocuments(page.readText(), other, name, new Date(), draw);
      if (!changes) {
        showToast(t('compare.same'), { kind: 'info' });
        onClose();
        return;
      }
      openInNextPage('suggestions');
      await doors.openBeside(t('compare.name', { name }), html);
    } catch {
      if (signal.aborted) return;
      setBusy(false);
      showToast(t('compare.failed'), { kind: 'error' });
    }
  };
  return (
    <QuietDialog
      title={t('compare.title')}
      subtitle={t('compare.lede')}
      onClose={onClose}
      testId="compare-dialog"
    >
      <input
        className={quietInputClass}
        data-autofocus=""
        placeholder={t('compare.search')}
        aria-label={t('compare.search')}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      {shown?.length === 0 && <p>{t('compare.none')}</p>}
      <Unread failure={isUnread ? t('common.filesUnread') : null} again={read} />
      <ul className="dd-rows" aria-busy={isBusy || (documents === null && !isUnread)}>
        {shown?.map((document) => (
          <li key={document.path}>
            <button
              type="button"
              className="ds-menu-row"
              disabled={isBusy}
              data-testid="compare-with"
              onClick={() => void compare(document)}
            >
              {document.name}
            </button>
          </li>
        ))}
      </ul>
    </QuietDialog>
  );
}
