// Proposes whom to ask for what is being typed. One press takes it: nobody else is asked by Enter alone.
import { CornerUpRight } from 'lucide-react';
import { type ReactNode, useEffect, useMemo } from 'react';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useSettledText } from '../../parser-warm/use-settled-text.ts';
import { Avatar } from '../../thread/people/avatar.tsx';
import { firstOf } from '../../thread/people/names.ts';
import './holder-preselect.css';
import { type Holder, type HolderOptions, type HolderPerson, likelyHolders } from './likely-holders.ts';
import { pastShape, recentAsks, shapeOf } from './past-shapes.ts';
import { useShownHolder } from './use-shown-holder.ts';

export interface HolderPreselectProps extends Pick<HolderOptions, 'meId' | 'workspaceId'> {
  /** What has been typed. */
  words: string;
  sent: readonly TeammateAsk[];
  people: readonly HolderPerson[];
  /** Whom the words go to already. */
  rows: readonly string[];
  onPick(holder: Holder): void;
  onShown?(holder: Holder): void;
}

export function HolderPreselect(props: HolderPreselectProps): ReactNode {
  const { words, rows, onPick, onShown } = props;
  const { t } = useTranslation();
  const found = useLikely(props);
  const shown = useShownHolder(found && !rows.includes(found.userId) ? found : null);
  const holder = shown?.holder;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each person who is proposed.
  useEffect(() => {
    if (holder) onShown?.(holder);
  }, [holder?.userId]);
  if (!shown || !holder || !words.trim()) return null;
  const { userId, name, avatarUrl, askText } = holder;
  return (
    <div
      className="tl-holder"
      role="status"
      data-quiet={shown.isQuiet || undefined}
      data-leaving={shown.isLeaving || undefined}
      inert={shown.isLeaving}
    >
      <button type="button" data-testid="likely-holder" onClick={() => onPick(holder)}>
        <Avatar name={name} userId={userId} avatarUrl={avatarUrl} size={24} />
        <span className="tl-holder-words">
          <strong>{t('teammate.learn.holder', { name: firstOf(name) })}</strong>{' '}
          <small>{t('teammate.learn.holderWhy', { ask: askText })}</small>
        </span>
        <CornerUpRight size={16} aria-hidden="true" />
      </button>
    </div>
  );
}

/** Looks once typing has paused, and not for a blank more. */
function useLikely({ words, sent, people, meId, workspaceId }: HolderPreselectProps): Holder | null {
  const { locale } = useTranslation();
  const settled = useSettledText(words);
  const recent = useMemo(() => recentAsks(sent), [sent]);
  const said = plain(settled, locale);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `said` is what was typed.
  return useMemo(() => {
    const { family } = shapeOf(settled, new Date());
    // Whoever has sent an invoice of a firm needn't have its contract.
    const alike = recent.filter((ask) => {
      const past = pastShape(ask).family;
      return !family || !past || past === family;
    });
    return likelyHolders(settled, alike, people, { meId, workspaceId });
  }, [said, recent, people, meId, workspaceId]);
}

function plain(text: string, locale: string): string {
  return text.trim().toLocaleLowerCase(locale).replace(/\s+/g, ' ');
}
