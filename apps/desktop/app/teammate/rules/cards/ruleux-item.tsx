// One item of the rules in a thread, with what its card can do there.

import { type ReactNode, useMemo } from 'react';
import { TOPIC_KIND } from '#shared/teammate/standing/topics.ts';
import { useStore } from '../../../core/store.ts';
import { boxDraft, toField } from '../../thread/composer/drafts.ts';
import { pastAsksFor } from '../../thread/rows/given/past-asks.ts';
import { Row } from '../../thread/rows/row.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { waitsOnMe } from '../../thread/view-model/waiting.ts';
import { nameBook } from '../client/name-book.ts';
import { rulesClient } from '../client/rules-client.ts';
import type { RuleSuggestion } from '../client/types.ts';
import { ruleuxCtx } from '../layer/rule-context.ts';
import { useRememberState, useRules } from '../pieces/follow-rules.ts';
import { RememberStyle } from '../pieces/remember-style.tsx';
import type { RuleContext } from '../reading/rule-draft.ts';
import { MadeLine } from '../remember/made-line.tsx';
import { cardOf } from '../remember/remember-card.ts';
import { RememberOffer } from '../remember/remember-offer.tsx';
import { rememberStore } from '../remember/remember-store.ts';
import { allowAskOnce } from '../said/intercept.ts';
import { saidStore } from '../said/said-store.ts';
import { AutoSentNote } from './auto-sent-note.tsx';
import { DigestCard } from './digest-card.tsx';
import { HeldCard } from './held-card.tsx';
import { RuleCard } from './rule-card.tsx';
import { StarterCard } from './starter-card.tsx';
import { SuggestionCard } from './suggestion-card.tsx';
import { cardTeam, type RuleItem } from './thread-items.ts';
import { useMarkShown } from './use-mark-shown.ts';

/**
 * What a card may do to the thread around it, so that the cards needn't know ThreadEnv.
 */
export interface RuleEnv extends Pick<ThreadEnv, 't' | 'locale' | 'say'> {
  ctx: RuleContext;
  /** Files are shown by their pictures. */
  thumbs: boolean;
  /** The words are an ask after all: they stand in the field, and go out as one. */
  sendAsk(words: string): void;
  openShare(): void;
  /** Puts words into one's own thread, to be said as a rule. */
  sayInSelf(words: string): void;
}

interface ItemProps {
  item: RuleItem;
  env: ThreadEnv;
  live?: number | undefined;
}

export function RuleuxItem({ item, env, live }: ItemProps): ReactNode {
  const { tm, conn, host, t, locale, say } = env;
  // Kept while tm and conn stay the same, so the cards get one ctx across renders and not a new
  // object each time.
  const ctx = useMemo(() => ruleuxCtx(tm, conn), [tm, conn]);
  const rule: RuleEnv = {
    t,
    locale,
    say,
    ctx,
    thumbs: host.caps.searchesHere,
    // The words are let through first and put in the field second, so the pass is already there
    // when they can be sent from it.
    sendAsk(words) {
      allowAskOnce(words);
      env.fill(words);
    },
    openShare: () => env.openSheet('share'),
    sayInSelf(words) {
      boxDraft.set(words);
      env.openThread('self', words);
    },
  };
  // It counts that live was given, not what it holds: live = 0 is fresh too. Row gets the prop
  // only in that case, never as undefined.
  const fresh = live !== undefined;
  return (
    <Row k={item.key} side={item.type === 'rule-back' ? 'middle' : 'mine'} {...(fresh && { live })}>
      <RememberStyle />
      <Card item={item} env={env} rule={rule} fresh={fresh} />
    </Row>
  );
}

interface CardProps extends ItemProps {
  rule: RuleEnv;
  fresh: boolean;
}

/**
 * Goes by item.type alone. There is no default, so a type that is added to RuleItem draws nothing
 * until it has its own case here.
 */
function Card({ item, env, rule, fresh }: CardProps): ReactNode {
  const { t, locale } = rule;
  // The client is asked for on each render and not kept, since it can be replaced while the thread
  // is open.
  const given = { client: rulesClient(), t, locale, fresh };
  switch (item.type) {
    case 'rule-said':
      return <Said id={item.said} rule={rule} fresh={fresh} />;
    case 'rule-offer':
      return <Offer target={item.target} env={env} />;
    case 'rule-held':
      return <Held target={item.target} env={env} />;
    case 'rule-back':
      return <TakenBack target={item.target} env={env} />;
    case 'rule-starter':
      return <StarterCard {...given} suggestion={item.suggestion} />;
    case 'rule-suggestion':
      return (
        <>
          {item.isNudge && <Marked suggestion={item.suggestion} />}
          <SuggestionCard
            {...given}
            suggestion={item.suggestion}
            before={sentBefore(env, rule.ctx, item.suggestion)}
            onSayDifferently={rule.sayInSelf}
          />
        </>
      );
    case 'rule-digest':
      return <DigestCard {...given} list={item.list} />;
  }
}

/**
 * The thread item holds only an id; the card itself is looked up in saidStore. So it follows the
 * item from open to confirmed without a new thread item, and draws nothing once the id isn't
 * found.
 */
function Said({ id, rule, fresh }: { id: string; rule: RuleEnv; fresh: boolean }): ReactNode {
  const item = useStore(saidStore, (items) => items.find((one) => one.id === id));
  const { t, locale, ctx, thumbs, sendAsk, openShare } = rule;
  return (
    item && (
      <RuleCard
        item={item}
        client={rulesClient()}
        t={t}
        locale={locale}
        ctx={ctx}
        thumbs={thumbs}
        fresh={fresh}
        onOpenShare={openShare}
        onSettled={toField}
        onAsk={(words) => {
          // Dropped before the words go on: threadItems leaves out dropped items, and RuleCard
          // draws neither of its cards for that state. Otherwise the same words would stand both
          // as a rule and as an ask.
          saidStore.update(id, { state: 'dropped' });
          sendAsk(words);
        }}
      />
    )
  );
}

/**
 * Ends in one of three ways: the line of a rule that was made, the offer, or nothing. An offer
 * needs a send that is known for this target.
 */
function Offer({ target, env }: { target: string; env: ThreadEnv }): ReactNode {
  const { t, locale } = env;
  const { rules } = useRememberState();
  const send = rememberStore.sentFor(target);
  const answer = rememberStore.answerFor(target);
  // Comes before the card is worked out, so the line stays even when cardOf would no longer offer
  // anything for this send.
  if (answer?.kind === 'made') return <MadeLine made={answer} t={t} locale={locale} />;
  const card = send && cardOf(send, rules, cardTeam(send.workspaceId));
  if (!send || card?.kind !== 'offer') return null;
  const { person, folderRoot, family } = card;
  // The family is left out altogether when the card has none, so the search then goes by person
  // and folder alone.
  const like = { userId: person.userId, folderRoot, ...(family && { family }) };
  const before = pastAsksFor(env, target, like).map(({ title }) => title);
  return <RememberOffer card={card} send={send} t={t} before={before} onSettled={toField} />;
}

/**
 * Draws nothing once the ask is no longer among the held ones, even if the thread item is still
 * there for a moment.
 */
function Held({ target, env }: { target: string; env: ThreadEnv }): ReactNode {
  const { held } = useRules();
  const ask = held.find(({ targetId }) => targetId === target);
  // The dock begins with the first one that waits.
  const { device } = env.tm.state;
  // Only one held card can be the asked one. If t1 is settled and t2 and t3 both wait on this
  // person, first is t2: its card gets isAsked true, and the card of t3 gets false. Without a
  // known device the check is made with null.
  const first = env.th.received.find((one) => waitsOnMe(one, device?.id ?? null, Date.now()));
  return ask && <HeldCard ask={ask} isAsked={first?.target.id === target} client={rulesClient()} t={env.t} />;
}

/**
 * The thread item carries just the target, so the entry is found again in auto on each render. If
 * it has gone from there, so has the note.
 */
function TakenBack({ target, env: { t, locale } }: { target: string; env: ThreadEnv }): ReactNode {
  const { auto } = useRules();
  const entry = auto.find(({ targetId }) => targetId === target);
  return (
    entry && (
      <AutoSentNote
        entry={entry}
        rule={undefined}
        client={rulesClient()}
        t={t}
        locale={locale}
        otherwise={null}
      />
    )
  );
}

/**
 * A component only so that the hook can depend on a condition: hooks can't be called inside a case
 * of Card, but this can be mounted for a nudge and left out otherwise. The new empty list on each
 * render does no harm, as the hook goes by the joined ids.
 */
function Marked({ suggestion }: { suggestion: RuleSuggestion }): ReactNode {
  useMarkShown(suggestion, []);
  return null;
}

/** Files of that kind and folder that went to that person. */
function sentBefore(env: ThreadEnv, ctx: RuleContext, { kind, draft }: RuleSuggestion): string[] {
  const { who, what } = draft;
  const [folder] = what.folders;
  // Only a suggested rule for named people with a folder has something to look back on. The others
  // get an empty list, and SuggestionCard then leaves out its line about earlier files.
  if (kind !== 'make-rule' || who.kind !== 'people' || !folder) return [];
  // One person, one folder and one topic are looked at, the first of each. For people ['ben',
  // 'ada'] and folders ['Taxes', 'Studio'] the names are those of files from Taxes that went to
  // ben. With no id in the list, the person is left out of the search.
  const [userId] = who.ids;
  const family = TOPIC_KIND.get(what.topics[0] ?? '');
  const like = {
    folderRoot: nameBook(ctx).folderPath(folder),
    ...(userId && { userId }),
    ...(family && { family }),
  };
  return pastAsksFor(env, '', like).map(({ title }) => title);
}
