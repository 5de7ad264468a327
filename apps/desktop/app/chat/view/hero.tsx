// What an empty conversation begins with: Vyr, a greeting, and below the field a few ideas.
import { type ReactNode, useMemo } from 'react';
import type { OutputTypeId } from '#shared/page/making/output-types.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChatStarters } from '../chips/chip-rows.tsx';
import { greetingName } from '../chips/greeting.ts';
import { newKindsOf } from '../chips/new-kinds.ts';
import type { ChipHandlers } from '../chips/run-chip.tsx';
import { pickStarters, seedOfDay, startersBeyond } from '../chips/starters.ts';
import { markTried, readTried, type TriedKind } from '../chips/tried.ts';
import { HeroFace } from '../mood/turn-face.tsx';
import { videoOffered } from '../video/offered.ts';

/**
 * Without a usable name from greetingName, the plain greeting is used, so the heading never has a
 * gap where a name should be.
 */
export function ChatHero({ personName }: { personName?: string | null }): ReactNode {
  const { t } = useTranslation();
  const name = greetingName(personName);
  return (
    <header className="cht-hero">
      <HeroFace />
      <h1>{name ? t('chat.hero.named', { name }) : t('chat.hero.plain')}</h1>
      <p>{t('chat.hero.hint')}</p>
    </header>
  );
}

export function HeroStarters(props: {
  /** What this window can make. */
  makes: readonly OutputTypeId[];
  isFirst: boolean;
  handlers: ChipHandlers;
}): ReactNode {
  const { makes, isFirst, handlers } = props;
  const hasVideo = useStore(videoOffered);
  // The day's seed and the tried starters are read when the memo runs, not with each render, so
  // the chips don't change under the person's hand while the view redraws. The handlers are left
  // out of the dependencies on purpose of effect: they go straight to ChatStarters. For makes of
  // doc and webpage with video offered, newKindsOf gets doc, page and video; a type without an
  // entry in KINDS adds nothing.
  const chips = useMemo(
    () =>
      pickStarters({
        seed: seedOfDay(),
        first: isFirst,
        tried: readTried(),
        exclude: startersBeyond(makes),
        available: hasVideo ? ['video'] : [],
        newKinds: newKindsOf([...makes.flatMap((type) => KINDS[type] ?? []), ...(hasVideo ? ['video'] : [])]),
      }),
    [makes, isFirst, hasVideo],
  );
  return <ChatStarters chips={chips} handlers={handlers} markTried={markTried} />;
}

/** What a starter that leads there is called. */
const KINDS: Partial<Record<OutputTypeId, TriedKind>> = {
  doc: 'doc',
  webpage: 'page',
  sheet: 'sheet',
  image: 'image',
};
