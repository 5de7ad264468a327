// What is said, suggested and kept without asking: each card, row and sheet, over samples.
import { type ReactNode, useEffect, useState } from 'react';
import { AutoSentNote } from '../teammate/rules/cards/auto-sent-note.tsx';
import { DigestCard } from '../teammate/rules/cards/digest-card.tsx';
import { HeldCard } from '../teammate/rules/cards/held-card.tsx';
import { RuleCard } from '../teammate/rules/cards/rule-card.tsx';
import { StarterCard } from '../teammate/rules/cards/starter-card.tsx';
import { SuggestionCard } from '../teammate/rules/cards/suggestion-card.tsx';
import { allowSampleRules } from '../teammate/rules/client/rules-client.ts';
import { rulesNames } from '../teammate/rules/client/rules-names.ts';
import type { RulesSnapshot } from '../teammate/rules/client/types.ts';
import { useRules } from '../teammate/rules/pieces/follow-rules.ts';
import { PendingStop } from '../teammate/rules/pieces/pending-stop.tsx';
import { RememberStyle } from '../teammate/rules/pieces/remember-style.tsx';
import { parseRule } from '../teammate/rules/reading/parse-rule.ts';
import type { OfferCard } from '../teammate/rules/remember/remember-card.ts';
import { RememberOffer } from '../teammate/rules/remember/remember-offer.tsx';
import type { RememberableSend } from '../teammate/rules/remember/remember-store.ts';
import type { SaidItem } from '../teammate/rules/said/said-store.ts';
import { createFakeEngine, type FakeEngine } from '../teammate/rules/sample/engine.ts';
import { starter } from '../teammate/rules/sample/seeds.ts';
import { rulesHost, ScriptedRules } from '../teammate/rules/scripted/scripted-rules.tsx';
import { WithoutAskingForPerson } from '../teammate/rules/sheet/for-person.tsx';
import { WithoutAskingList } from '../teammate/rules/sheet/list.tsx';
import { WithoutAskingSay } from '../teammate/rules/sheet/say.tsx';
import { ComposerAutoWait } from '../teammate/rules/team-switch/composer-auto-wait.tsx';
import { TeamSwitchFix } from '../teammate/rules/team-switch/team-switch-fix.tsx';
import { WORKSPACE } from '../teammate/thread/scripted/records.ts';
import type { ThreadEnv } from '../teammate/thread/thread-env.ts';
import { KitRow } from './kit-row.tsx';

/**
 * Kept outside the components, so it outlives their mounting and unmounting. A change made to the
 * engine through one card is therefore still there for the others, until the page is loaded again.
 */
let engine: FakeEngine | null = null;

/** One for both panes. */
function sampleEngine(): FakeEngine {
  // Made on the first call and not on import, so loading this module alone neither creates an
  // engine nor registers one.
  if (!engine) {
    // The constant is there for the closure two lines down: TypeScript doesn't carry the narrowing
    // of a `let` into a function, so returning `engine` there would have the type with null in it.
    const made = createFakeEngine({ seed: 'full' });
    engine = made;
    // Registers the very engine that the cards get as `client`. If the factory made a new one
    // instead, the snapshot and the cards could speak of different states.
    allowSampleRules(() => made);
  }
  return engine;
}

/**
 * Each sentence serves as text, as React key and, through `said`, as the id of its item, so no two
 * may be the same. The first has a part of its own: it gets a different row name, and it is shown
 * a second time as a confirmed rule.
 */
const SAID = [
  'Ben can always have invoices from Taxes without asking',
  'Ben can have everything without asking unless it’s from May',
  'Somebody can have my invoices without asking',
  'Send my medical letters from Leases to Chiara without asking',
  'Never send salaries without asking me',
];
/**
 * `as const` keeps `kind` as the literal 'off' and not a plain string. The second fix card spreads
 * this object and sets `canChange` to false, for somebody who may not switch it on.
 */
const OFF = { kind: 'off', teamId: WORKSPACE, teamName: 'Harbour Studio', canChange: true } as const;
/**
 * The full case, with a family and a team. The second offer on the page is a copy with both set to
 * null and `teamOff` set to true, so a field changed here changes both cards unless it is one of
 * those three.
 */
const OFFER: OfferCard = {
  kind: 'offer',
  deviceId: 'fake-mac',
  folder: 'Leases',
  folderRoot: '/home/ada/Leases',
  family: 'lease',
  person: { userId: 'ben', name: 'Ben Okafor' },
  team: { workspaceId: WORKSPACE, name: 'Harbour Studio' },
  teamOff: false,
  workspaceId: WORKSPACE,
  targetId: 'kit',
};

export function RulePieces(): ReactNode {
  // The function form of useState runs once per mount, so the host stays the same through later
  // drawings.
  const [host] = useState(() => rulesHost());
  const [isReady, setReady] = useState(false);
  // The engine has to be registered before anything below asks for rules. Nothing is drawn until
  // this effect has run and set `isReady`, so ScriptedRules and its children mount after the
  // registration. Running the effect twice does no harm, as `sampleEngine` returns the one it has.
  useEffect(() => {
    sampleEngine();
    setReady(true);
  }, []);
  // While `isReady` is false the expression is `false`, which React draws as nothing.
  return (
    isReady && (
      <ScriptedRules host={host} thread="person:ben" sheets={false}>
        {(env) => <Pieces env={env} />}
      </ScriptedRules>
    )
  );
}

/**
 * Draws the cards that need no snapshot itself and passes the snapshot on to Suggested. Both take
 * the same engine, so the answers given on one card and the lists below rest on one state.
 */
function Pieces({ env: { t, locale } }: { env: ThreadEnv }): ReactNode {
  // The hook stands above the early return, because React needs the same hooks in the same order
  // on each drawing.
  const snapshot = useRules();
  const client = sampleEngine();
  const given = { client, t, locale, fresh: false };
  // The names come with the first drawing.
  if (!snapshot.ready || !rulesNames().people) return null;
  // From here on the names are loaded, which `said` relies on when it parses the sentences. The
  // confirmed card is the first sentence parsed once more, with `state` and `ruleIds` laid over
  // the open item.
  return (
    <>
      <RememberStyle />
      {SAID.map((text, at) => (
        <KitRow key={text} name={at === 0 ? 'A rule that was said' : 'One that leaves something open'}>
          <RuleCard {...given} item={said(text)} ctx={rulesNames()} thumbs onAsk={() => {}} />
        </KitRow>
      ))}
      <KitRow name="It is a rule now">
        <RuleCard
          {...given}
          item={{ ...said(SAID[0]!), state: 'confirmed', ruleIds: ['r-invoices'] }}
          ctx={rulesNames()}
          thumbs
          onOpenShare={() => {}}
        />
      </KitRow>
      <KitRow name="What was sent by hand could go by itself">
        <RememberOffer card={OFFER} send={{} as RememberableSend} t={t} before={['Lease 2025.pdf']} />
        <RememberOffer
          card={{ ...OFFER, family: null, team: null, teamOff: true }}
          send={{} as RememberableSend}
          t={t}
        />
      </KitRow>
      <Suggested snapshot={snapshot} t={t} locale={locale} />
      <KitRow name="The team lets nothing go">
        <TeamSwitchFix st={OFF} t={t} where="kit" />
        <TeamSwitchFix st={{ ...OFF, canChange: false }} t={t} where="kit" />
        <ComposerAutoWait st={OFF} t={t} onOpenSharing={() => {}} />
        <PendingStop t={t} folder="Leases" busy={false} onRetry={() => {}} />
      </KitRow>
      <KitRow name="What goes without asking">
        <div style={{ width: 560, maxWidth: '100%' }}>
          <WithoutAskingList
            t={t}
            locale={locale}
            focus="g-leases"
            alwaysAsk={['payslips']}
            never={['Diary']}
            folderSwitches={[]}
            onChangeAlwaysAsk={() => {}}
            say={<WithoutAskingSay t={t} locale={locale} thumbs />}
          />
        </div>
        <WithoutAskingForPerson t={t} locale={locale} personId="chiara" name="Chiara Conti" />
      </KitRow>
    </>
  );
}

/**
 * Shows what the engine came up with, as opposed to the fixed sentences above: the lists are taken
 * from the snapshot, so their length follows the engine's state.
 */
function Suggested({
  snapshot,
  t,
  locale,
}: Pick<ThreadEnv, 't' | 'locale'> & { snapshot: RulesSnapshot }): ReactNode {
  const { suggestions, held, auto, rules } = snapshot;
  const client = sampleEngine();
  const given = { client, t, locale, fresh: false };
  // Undefined when there are no suggestions; the extra card is then left out. Otherwise that card
  // is a copy of the first with another id and kind, marked as applied with one file as evidence.
  // Spreading into a new object leaves the snapshot as it was.
  const [first] = suggestions;
  // An automatic entry finds its rule by `ruleId`. When no such rule is in the snapshot, `find`
  // gives undefined and the note is drawn without one.
  return (
    <>
      <KitRow name="Suggested">
        {suggestions.map((one) => (
          <SuggestionCard key={one.id} {...given} suggestion={one} />
        ))}
        {first && (
          <SuggestionCard
            {...given}
            suggestion={{ ...first, id: 'off', kind: 'tighten', applied: true, evidence: { files: 1 } }}
          />
        )}
        <DigestCard {...given} list={suggestions} />
        <StarterCard {...given} suggestion={starter(client.state.corpus, Date.now())} />
      </KitRow>
      <KitRow name="Kept, and gone">
        {held.map((ask) => (
          <HeldCard key={ask.targetId} ask={ask} isAsked={false} client={client} t={t} />
        ))}
        {auto.map((entry) => (
          <AutoSentNote
            key={entry.targetId}
            entry={entry}
            rule={rules.find(({ id }) => id === entry.ruleId)}
            client={client}
            t={t}
            locale={locale}
            otherwise={null}
          />
        ))}
      </KitRow>
    </>
  );
}

/**
 * Turns a sentence into an item as if it had just been said in the thread 'kit'. It is called
 * while drawing, so the object is new each time, but the id is the text itself and stays stable.
 */
function said(text: string): SaidItem {
  // Parsed against the names known at this moment. Called before the people are loaded, it could
  // not match a name such as Ben, which is why the caller waits for them.
  const { drafts } = parseRule(text, rulesNames());
  return { id: text, threadKey: 'kit', text, drafts, state: 'open', at: 0 };
}
