// What must be settled before something that was said can be a rule, with the answers that there are.
import type { ReactNode } from 'react';
import { fold } from '#shared/text/fold.ts';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { normaliseDraft } from '../reading/normalise.ts';
import type { Named, OpenQuestion, RuleContext, RuleDraft } from '../reading/rule-draft.ts';
import { whatIn } from '../reading/what-from.ts';

export interface OpenQuestionsProps {
  question: OpenQuestion;
  draft: RuleDraft;
  ctx: RuleContext;
  t: Translate;
  onChange(draft: RuleDraft): void;
}

/**
 * Holds for folders and for people alike; what comes after the twelfth isn't offered.
 */
const MOST = 12;

/**
 * Keeps nothing itself: each chip hands a whole new draft to onChange, and the parent finds from
 * it whether something is still open.
 */
export function OpenQuestions({ question, draft, ctx, t, onChange }: OpenQuestionsProps): ReactNode {
  const { effect, who, dropped = [] } = draft;
  // Where topics were dropped, the question gets other words and no folders are offered.
  const isPrivate = question === 'what' && dropped.length > 0;
  const isFirm = question === 'who' && who.kind === 'firm';
  const folders = question === 'what' && !isPrivate ? (ctx.folders ?? []) : [];
  // The first place in ids that has no person yet. When it is the second of two, this is 1, and
  // names[1] holds what was said there. It is -1 where no place is open or who has no ids.
  const place = 'ids' in who ? who.ids.indexOf('') : -1;
  const people = question === 'who' && who.kind === 'people' ? candidates(ctx, who.names[place]) : [];
  const hasNone = question === 'what' && folders.length === 0;
  // The order matters: a question with dropped topics has no folders either, and would be worded
  // as whatElse if hasNone were looked at first.
  const key = isPrivate ? 'aboutPeople' : isFirm ? 'firm' : hasNone ? 'whatElse' : question;
  return (
    <div className="ru-question" role="group" aria-label={t(`teammate.w3.ruleux.ask.${key}`)}>
      <p>{t(`teammate.w3.ruleux.ask.${key}`)}</p>
      <div className="ru-chips">
        {folders.slice(0, MOST).map((folder) => (
          <Chip key={folder} onClick={() => onChange({ ...draft, what: whatIn(folder, draft, ctx) })}>
            <bdi>{folder}</bdi>
          </Chip>
        ))}
        {people.slice(0, MOST).map((person) => (
          <Chip key={person.id} onClick={() => onChange(withPerson(draft, place, person))}>
            <bdi>{person.name}</bdi>
            {person.computer && (
              <>
                {' · '}
                <bdi>{person.computer}</bdi>
              </>
            )}
          </Chip>
        ))}
        {effect === 'auto' && (
          <Chip onClick={() => onChange(normaliseDraft({ ...draft, effect: 'hold' }))}>
            {t('teammate.w3.ruleux.ask.hold')}
          </Chip>
        )}
      </div>
    </div>
  );
}

/** Those who bear the name come first, and alone. */
function candidates({ people = [] }: RuleContext, said: string | undefined): readonly Named[] {
  // Only the first word said counts, and it must be a whole word of the name: “Ben C” finds “Ben
  // Carter” but not “Benjamin Carter”. When nothing was said or nobody fits, all people are
  // returned.
  const [first = ''] = fold(said ?? '').split(/\s+/);
  const like = people.filter(({ name }) => first && fold(name).split(/\s+/).includes(first));
  return like.length > 0 ? like : people;
}

/** In the place of the name that nobody was known by. */
function withPerson(draft: RuleDraft, place: number, { id, name }: Named): RuleDraft {
  const { who } = draft;
  if (who.kind !== 'people') return draft;
  // Without an open place the person is added at the end, where toSpliced has nothing to take out.
  // Ids and names are changed at the same place because they belong together by index, and both
  // are copies, so the given draft stays as it was.
  const at = place < 0 ? who.ids.length : place;
  const ids = who.ids.toSpliced(at, 1, id);
  const names = who.names.toSpliced(at, 1, name);
  return { ...draft, who: { kind: 'people', ids, names } };
}
