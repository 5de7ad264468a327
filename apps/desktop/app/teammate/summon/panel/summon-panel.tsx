// The quick way to one's own files: a line to type in, and what it finds.
import { Search } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useLayoutEffect, useRef } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { trapTab } from '../../settings/sheets/sheet-focus.ts';
import { useRecent, useStillOpening } from '../opening/recent.ts';
import { ResultRow } from '../results/rows/result-row.tsx';
import { useSummon } from '../session/use-summon.ts';
import './panel.css';
import { moved, useRowChoice } from './row-choice.ts';
import { useStillWhilePressed } from './still-while-pressed.ts';

export interface SummonPanelProps {
  host: TeammateHost;
  open: boolean;
  onClose(how?: 'esc'): void;
}

const TAB_STOPS = ':is(button, input, [tabindex]):not(:disabled, [tabindex="-1"])';
const log = createLogger('summon');

export function SummonPanel({ host, open, onClose }: SummonPanelProps): ReactNode {
  const { t, locale } = useTranslation();
  const sheet = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  const { text, setText, mine, isFailed } = useSummon(host);
  const { starting, long } = useStillOpening(host);
  const isHome = text.trim() === '';
  const recent = useRecent(host, open && isHome, starting);
  const rows = useStillWhilePressed(isHome ? recent : (mine?.rows ?? []));
  const q = isHome ? null : (mine?.q ?? '');
  const [chosen, setChosen] = useRowChoice(rows, q);

  // Enter that comes before the answer opens what was chosen then, if it still is.
  const early = useRef<string | null>(null);
  const isAnswered = q === text.trim();
  useLayoutEffect(() => {
    if (open) input.current?.focus();
  }, [open]);

  async function openFile(ref: string): Promise<void> {
    try {
      await host.mine?.view(ref);
      onClose();
    } catch (error) {
      log.warn('[summon] not opened', { err: errCode(error) });
      showToast(t('teammate.w3.summon.notOpened'), { kind: 'error' });
    }
  }

  useEffect(() => {
    const ref = early.current;
    if (!isAnswered || ref === null) return;
    early.current = null;
    if (ref === chosen) void openFile(ref);
  });

  function onKeyDown(event: KeyboardEvent): void {
    const key = keyOf(event);
    if (!key || event.defaultPrevented) return;
    if (key === 'Escape') {
      event.preventDefault();
      if (text) setText('');
      else onClose('esc');
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      event.preventDefault();
      const ref = moved(rows, chosen, key === 'ArrowDown' ? 1 : -1);
      setChosen(ref);
      document.getElementById(rowId(ref))?.scrollIntoView({ block: 'nearest' });
    } else if (key === 'Enter' && event.target === input.current) {
      event.preventDefault();
      if (!chosen) return;
      if (isHome || isAnswered) void openFile(chosen);
      else early.current = chosen;
    } else trapTab(event, sheet.current, TAB_STOPS);
  }

  const rowId = (ref: string | null) => `${listId}-${ref}`;
  if (!open) return null;
  return (
    <div
      className="sm-scrim"
      onMouseDown={({ target, currentTarget }) => target === currentTarget && onClose()}
    >
      <div
        ref={sheet}
        className="sm-sheet"
        role="dialog"
        aria-modal="true"
        aria-label={t('teammate.w3.summon.entry')}
        data-testid="summon"
        onKeyDown={onKeyDown}
      >
        <label className="sm-line">
          <Search size={20} aria-hidden="true" />
          <input
            ref={input}
            type="text"
            role="combobox"
            dir="auto"
            autoComplete="off"
            spellCheck={false}
            aria-label={t('teammate.w3.summon.entry')}
            aria-expanded={rows.length > 0}
            aria-controls={listId}
            aria-activedescendant={chosen ? rowId(chosen) : undefined}
            placeholder={t('teammate.w3.summon.placeholder')}
            data-testid="summon-input"
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
        </label>
        <div className="sm-body">
          {isHome && rows.length > 0 && <h3>{t('teammate.w3.summon.home.recent')}</h3>}
          <div id={listId} role="listbox" aria-label={t('teammate.w3.summon.results')}>
            {rows.map((row) => (
              <ResultRow
                key={row.ref}
                row={row}
                id={rowId(row.ref)}
                locale={locale}
                isChosen={row.ref === chosen}
                onChoose={() => setChosen(row.ref)}
                onOpen={() => void openFile(row.ref)}
              />
            ))}
          </div>
          <p className="sm-say" role="status">
            {wordsFor()}
          </p>
        </div>
      </div>
    </div>
  );

  /** In place of rows. */
  function wordsFor(): string {
    if (isFailed) return t('teammate.w3.summon.failed');
    if (rows.length > 0) return '';
    if (long) return t('teammate.w3.summon.opening');
    if (isHome) return t('teammate.w3.summon.home.empty');
    return mine?.complete && isAnswered ? t('teammate.w3.summon.nothing') : '';
  }
}
