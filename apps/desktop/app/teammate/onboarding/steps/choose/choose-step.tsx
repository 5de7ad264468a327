// The places in which the search looks for its owner: the first thing that a newcomer decides, and the only one that has to be
// right for a first find.
import { Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { formatNumber } from '../../../../core/words/figures.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { remember } from '../../layer/remembered.ts';
import { OwnPicture, SearchPicture } from '../../pictures/scenes.tsx';
import { memoryAfter } from '../../state/memory.ts';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { isOnPlace, type PlaceOption } from './place-choice.ts';
import { PlaceRow } from './place-row.tsx';
import { type ChosenPlaces, useChosenPlaces } from './use-chosen-places.ts';

export function ChooseStep(props: StepProps): ReactNode {
  const { t, context } = props;
  // Kept from the first render. onStarted notes the choice while this step is still shown, and the
  // page must not turn into one for a returning person midway.
  const [chosenBefore] = useState(context.placesChosen);
  return (
    <OwnPlaces
      {...props}
      picture={<SearchPicture />}
      title={t('tmo.choose.title')}
      line={t('tmo.choose.line')}
      chosenBefore={chosenBefore}
      onStarted={chosen}
    />
  );
}

/** Whoever leaves while their files are read isn't asked again, with places ticked that they had left out. */
function chosen(): void {
  // Notes only that the step was answered. How many places were added and whether pictures are
  // among them follows with end.
  remember((before) => memoryAfter(before, { step: 'choose' }, Date.now()));
}

/** The same beside what others may ask for, which isn't among them: whatever is read here stays with the person. */
export function JustMeStep(props: StepProps): ReactNode {
  const { t, env } = props;
  // Taken once when the step opens, so the list passed down stays the same array while folders
  // change during reading.
  const [shared] = useState(() => env.tm.state.folders.filter(isShared).map(({ path }) => path));
  return (
    <OwnPlaces
      {...props}
      shared={shared}
      picture={<OwnPicture />}
      title={t('tmo.justme.title')}
      line={t('tmo.justme.line')}
      chosenBefore
    />
  );
}

interface OwnPlacesProps extends StepProps {
  picture: ReactNode;
  title: string;
  line: string;
  chosenBefore: boolean;
  /**
   * Only the first-run step passes this. "Just me" has nothing to note before its end.
   */
  onStarted?: () => void;
  /** Paths of folders that others can ask for. */
  shared?: readonly string[];
}

/**
 * One constant for the default: a literal in the parameter list would be a new array at every
 * render.
 */
const NONE: readonly string[] = [];

/**
 * Both steps run through here in three phases: "choosing", "starting" and "reading".
 * useChosenPlaces holds the choice and the phase, and this component turns them into heading, list
 * and foot. The person leaves through end, either by the hook's callback or by skipping.
 */
function OwnPlaces({
  env,
  t,
  end,
  chosenBefore,
  shared = NONE,
  onStarted,
  ...page
}: OwnPlacesProps): ReactNode {
  // What is passed to end becomes the step's answer: added can raise justMe, and pictures decides
  // for "choose" whether "people" can follow.
  const places = useChosenPlaces(env.host, chosenBefore, shared, onStarted, (added, pictures) =>
    end({ added, pictures }),
  );
  const { choice, phase, problem } = places;
  const isReading = phase === 'reading';
  // The heading follows the reading, but the list keeps page.title as its label, so its name
  // doesn't change under a screen reader.
  const [title, line] = !isReading
    ? [page.title, page.line]
    : isAllRead(places)
      ? [t('tmo.choose.read'), t('tmo.choose.readLine')]
      : [t('tmo.choose.reading'), t('tmo.choose.readingLine')];
  // Starting needs at least one place or the whole computer. Skipping reports 0 added and says
  // nothing of pictures, so earlier values stand. While files are read, the button to go on isn't
  // held back until all is done.
  return (
    <>
      <StepPage picture={page.picture} title={title} line={line}>
        <PlaceList places={places} t={t} locale={env.locale} label={page.title} />
        {problem && (
          <p className="tmo-problem" role="alert">
            {t(problem)}
          </p>
        )}
      </StepPage>
      {isReading ? (
        <StepFoot go={t('tmo.continue')} onGo={places.goOn} note={t('tmo.choose.private')} />
      ) : (
        <StepFoot
          go={t('tmo.choose.go')}
          busy={phase === 'starting'}
          disabled={!choice || (choice.on.length === 0 && !choice.whole)}
          onGo={() => void places.start()}
          skip={t('tmo.skip')}
          onSkip={() => end({ added: 0 })}
          note={t('tmo.choose.private')}
        />
      )}
    </>
  );
}

/** A few files are read before anybody has looked up. */
function isAllRead({ choice, progress }: ChosenPlaces): boolean {
  // For the whole computer the listed places don't tell when everything is read, so the heading
  // stays at reading.
  if (!choice || choice.whole) return false;
  // Places left out don't count. A chosen one without progress yet gives undefined, not false, and
  // so counts as unread: with two chosen, one finished and one not yet reported, the answer is no.
  return choice.options.every(({ path }) => !isOnPlace(choice, path) || progress(path)?.indexing === false);
}

interface PlaceListProps {
  places: ChosenPlaces;
  t: Translate;
  locale: string;
  label: string;
}

function PlaceList({ places, t, locale, label }: PlaceListProps): ReactNode {
  const { choice, phase, added, progress } = places;
  if (!choice) return null;
  // The choice can be changed only before the start; "starting" locks it as well as "reading".
  const isFixed = phase !== 'choosing';
  const isRead = phase === 'reading';
  // The whole computer ticks each place for display, without touching the single choices
  // underneath.
  const isOn = ({ path }: PlaceOption): boolean => choice.whole || isOnPlace(choice, path);
  // Progress appears under a name only once reading has begun and a folder is known for that path.
  const subOf = ({ path }: PlaceOption): ReactNode => {
    const folder = isRead ? progress(path) : null;
    return folder ? readSoFar(folder, t, locale) : undefined;
  };
  // While reading, places left out disappear, and so does the row for the whole computer unless it
  // was chosen. Before that, the single places are locked as long as the whole computer is ticked.
  return (
    <>
      <ul className="tmo-rows" aria-label={label}>
        {(isRead ? choice.options.filter(isOn) : choice.options).map((option) => (
          <PlaceRow
            key={option.path}
            name={option.name}
            place={option.place}
            sub={subOf(option)}
            isOn={isOn(option)}
            isNew={option.path === added}
            disabled={isFixed || choice.whole}
            onToggle={() => places.toggle(option.path)}
          />
        ))}
        {(!isRead || choice.whole) && (
          <PlaceRow
            name={t('tmo.choose.whole')}
            sub={t('tmo.choose.wholeSub')}
            isOn={choice.whole}
            disabled={isFixed}
            onToggle={places.toggleWhole}
          />
        )}
      </ul>
      {!isFixed && (
        <Button className="tmo-add" busy={places.isPicking} onClick={() => void places.pick()}>
          <Plus size={16} aria-hidden="true" />
          {t('tmo.choose.add')}
        </Button>
      )}
    </>
  );
}

function readSoFar({ indexed, indexing }: OwnFolder, t: Translate, locale: string): string {
  // Zero files means two things: still reading, some will come soon; finished, the folder is
  // empty.
  if (indexed === 0) return t(indexing ? 'tmo.choose.soon' : 'tmo.choose.empty');
  // Reading goes before the count, so one file found so far says "reading" and only a finished
  // folder with exactly one gets the singular.
  const key = indexing ? 'tmo.done.reading' : indexed === 1 ? 'tmo.done.readyOne' : 'tmo.done.ready';
  return t(key, { n: formatNumber(indexed, locale) });
}
