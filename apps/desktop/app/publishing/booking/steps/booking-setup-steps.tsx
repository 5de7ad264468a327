// The steps that set a booking up. Each change is sent when it is made; there is nothing to save at the end.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { dayDefaultCapacity } from '#shared/service/booking-hours.ts';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { reasonFor } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { type BusinessGroup, GROUPS } from '../groups.ts';
import type { BookingFacts } from '../requests.ts';
import { formatMinutes } from '../times.ts';
import { CallForwarding } from './call-forwarding.tsx';
import { DayCapacityInput } from './day-capacity-input.tsx';
import { weekdayName } from './day-name.ts';
import { mayGetOneLength } from './one-length.ts';
import { type SetupActions, type SetupWrites, useSetupActions } from './setup-actions.ts';
import { StepHeader } from './step-header.tsx';
import { TextField } from './text-field.tsx';
import { APPOINTMENT_LENGTHS, areaPatch, centsOf, isCity, isZip, milesOf } from './tool-calls.ts';
import { useDraft } from './use-draft.ts';
import { mayGetUsualHours } from './usual-hours.ts';

export interface BookingSetupStepsProps extends SetupWrites {
  facts: BookingFacts;
  /** What the booking is called. */
  name: string;
  /** The service keeps the name, too. */
  isDataset: boolean;
  /** The kind of business to start from. */
  initialUiGroup: string | null;
  /**
   * Gets the name without spaces around it. It can be empty only where isDataset is false.
   */
  onRename(name: string): Promise<void>;
}

/**
 * How long the typing has to pause before a dataset is renamed.
 */
const RENAMES_AFTER_MS = 800;
const LONGEST_NAME = 60;
/**
 * Monday comes first on the screen, while the numbers stay those of the weekly rules, where Sunday
 * is 0.
 */
const WEEK = [1, 2, 3, 4, 5, 6, 0] as const;

/**
 * Lays out eight steps over one set of actions. The steps keep no booking of their own: they show
 * facts and the actions' values, and hand each change to told as a promise. Without onToolCall,
 * the kinds of business and the places per day can't be changed.
 */
export function BookingSetupSteps(props: BookingSetupStepsProps): ReactNode {
  const { facts, initialUiGroup, onToolCall, onProfilePatch } = props;
  const { t, locale } = useTranslation();
  const actions = useSetupActions(facts, initialUiGroup, { onToolCall, onProfilePatch });
  // Busy is null while nothing is being saved, and names the tile while its group is being set up,
  // as in "group-beauty".
  const { busy, group, profile } = actions;
  // Either list can be missing from what the service tells. The steps below then see an empty one,
  // with no length chosen and no places on any day.
  const { services = [], weeklyRules = [] } = facts;

  /** Whatever fails is said, and what was typed stays to be sent again. */
  const told = (change: Promise<void>): void => {
    // The controls don't wait for their change, so this is where its failure has to be caught.
    change.catch((error: unknown) => showToast(reasonFor(error, t('booking.setup.failed')), { kind: 'error' }));
  };
  // Stands before each change that gives all appointments the same length: a chip in step 2, and a
  // group with its own slotMinutes. When the person says no, it resolves without a change, so told
  // reports nothing.
  const withOneLength = async (minutes: number, change: () => Promise<void>): Promise<void> => {
    // Busy is looked at first, so that no question comes up for a press that would be dropped
    // anyway.
    if (busy === null && (await mayGetOneLength(services, minutes, t))) await change();
  };
  // Up to two questions, one after the other: first about the length, then about the hours. A no
  // to either leaves the whole booking as it is, because nothing is sent before both are settled.
  const pickGroup = (picked: BusinessGroup): Promise<void> =>
    withOneLength(picked.slotMinutes, async () => {
      // Group is the kind the booking has now and picked the one it would get; the present hours
      // are judged with both in hand.
      if (await mayGetUsualHours(weeklyRules, group, picked, { t, locale })) await actions.pickGroup(picked);
    });
  // A tile that waits for a save is only marked with aria-disabled, so it keeps the focus; its
  // click still arrives and ends at the busy check in withOneLength. The amount in step 4 is there
  // only while the fee is on.
  return (
    <div className="bk-steps">
      <section>
        <StepHeader n={1} title={t('booking.setup.group')} required t={t} />
        <div className="bk-tiles">
          {GROUPS.map((one) => (
            <button
              key={one.id}
              type="button"
              className="bk-tile"
              data-testid={`group-${one.id}`}
              aria-pressed={group?.id === one.id}
              disabled={!onToolCall}
              aria-disabled={busy !== null}
              onClick={() => told(pickGroup(one))}
            >
              <strong>{t(one.labelKey) + (busy === `group-${one.id}` ? '…' : '')}</strong>
              <small>{t(one.examplesKey)}</small>
            </button>
          ))}
        </div>
      </section>
      <section>
        <StepHeader n={2} title={t('booking.setup.length')} t={t} />
        <div className="bk-chips">
          {APPOINTMENT_LENGTHS.map((minutes) => (
            <Chip
              key={minutes}
              isChosen={services[0]?.durationMinutes === minutes}
              onClick={() => told(withOneLength(minutes, () => actions.pickLength(minutes)))}
            >
              {formatMinutes(minutes, t)}
            </Chip>
          ))}
        </div>
      </section>
      <section>
        <StepHeader n={3} title={t('booking.setup.capacity')} t={t} />
        <p className="bk-lede">{t('booking.setup.capacityLede')}</p>
        <div className="bk-days">
          {WEEK.map((day) => (
            <div key={day}>
              <span aria-hidden="true">{weekdayName(day, locale, 'short')}</span>
              <DayCapacityInput
                current={dayDefaultCapacity(weeklyRules, day)}
                disabled={!onToolCall}
                waits={busy !== null}
                testId={`day-capacity-${day}`}
                ariaLabel={t('booking.grid.places', {
                  // A function and not a finished word, so that the day is named in the locale it
                  // is called with. Its parameter hides the screen's own locale.
                  day: (locale: string) => weekdayName(day, locale, 'long'),
                })}
                onCommit={(value) => told(actions.setDayCapacity(day, value))}
              />
            </div>
          ))}
        </div>
        <SwitchRow
          label={t('booking.setup.backfill')}
          isOn={actions.isBackfillOn}
          testId="backfill-switch"
          onChange={(isOn) => told(actions.switchBackfill(isOn))}
        />
      </section>
      <section>
        <StepHeader n={4} title={t('booking.setup.fee')} t={t} />
        <SwitchRow
          label={t('booking.setup.feeSwitch')}
          isOn={actions.isFeeOn}
          testId="fee-switch"
          onChange={(isOn) => told(actions.switchFee(isOn))}
        />
        {actions.isFeeOn && (
          <TextField
            label={t('booking.setup.feeAmount')}
            text={actions.feeText}
            inputMode="decimal"
            data-testid="fee-amount"
            isWrong={centsOf(actions.feeText) === null}
            onType={actions.typeFee}
            onLeave={() => told(actions.commitFee())}
          />
        )}
      </section>
      <section>
        <StepHeader n={5} title={t('booking.setup.area')} required t={t} />
        <p className="bk-lede">{t('booking.setup.areaLede')}</p>
        <AreaFields actions={actions} told={told} />
      </section>
      <section>
        <StepHeader n={6} title={t('booking.setup.notify')} t={t} />
        <NotifyFields actions={actions} told={told} />
        <CallForwarding phone={profile.notifyPhone} />
      </section>
      <section>
        <StepHeader n={7} title={t('booking.setup.calendar')} t={t} />
        <SwitchRow
          label={t('booking.setup.calendarSwitch')}
          isOn={actions.isCalendarOn}
          testId="calendar-switch"
          onChange={(isOn) => told(actions.switchCalendar(isOn))}
        />
        <p className="bk-lede">{t('booking.setup.calendarNotYet')}</p>
      </section>
      <section>
        <StepHeader n={8} title={t('booking.setup.name')} required t={t} />
        <NameField {...props} told={told} />
      </section>
    </div>
  );
}

interface StepFieldsProps {
  actions: SetupActions;
  /**
   * Takes a change that is already under way.
   */
  told(change: Promise<void>): void;
}

/**
 * The three fields are saved together: leaving any one hands all three texts to areaPatch, along
 * with the profile as it stands.
 */
function AreaFields({ actions: { profile, patch }, told }: StepFieldsProps): ReactNode {
  const { t } = useTranslation();
  const [city, typeCity] = useDraft(profile.city ?? '');
  const [zip, typeZip] = useDraft(profile.zip ?? '');
  // Without the empty text in between, a missing radius would show as the word "undefined".
  const [radius, typeRadius] = useDraft(String(profile.serviceRadiusMiles ?? ''));
  const onLeave = () => told(patch(areaPatch({ zip, city, radius }, profile)));
  // What the three have in common, from one name: "zip" gives the label booking.setup.area.zip and
  // the test id area-zip.
  const field = (name: string) => ({
    label: t(`booking.setup.area.${name}`),
    'data-testid': `area-${name}`,
    onLeave,
  });
  // An empty radius is not marked as wrong, only one that can't be read as miles. City and zip are
  // judged by their own checks, also when they are empty.
  return (
    <div className="bk-fields">
      <TextField {...field('city')} text={city} isWrong={!isCity(city)} onType={typeCity} />
      <TextField {...field('zip')} text={zip} isWrong={!isZip(zip)} onType={typeZip} />
      <TextField
        {...field('radius')}
        text={radius}
        inputMode="numeric"
        isWrong={radius.trim() !== '' && milesOf(radius) === null}
        onType={typeRadius}
      />
    </div>
  );
}

function NotifyFields({ actions: { profile, patch }, told }: StepFieldsProps): ReactNode {
  const { t } = useTranslation();
  const [email, typeEmail] = useDraft(profile.notifyEmail ?? '');
  const [phone, typePhone] = useDraft(profile.notifyPhone ?? '');
  // Makes the handler for one field, with the text as it was last drawn.
  const leave = (field: 'notifyEmail' | 'notifyPhone', text: string) => () => {
    // A field with nothing but spaces in it clears the address or number.
    const wanted = text.trim() || null;
    // A missing value and null count as the same, so passing through a field that was empty all
    // along sends nothing.
    if (wanted !== (profile[field] ?? null)) told(patch({ [field]: wanted }));
  };
  return (
    <div className="bk-fields">
      <TextField
        label={t('booking.setup.notifyEmail')}
        type="email"
        text={email}
        data-testid="notify-email"
        onType={typeEmail}
        onLeave={leave('notifyEmail', email)}
      />
      <TextField
        label={t('booking.setup.notifyPhone')}
        type="tel"
        text={phone}
        data-testid="notify-phone"
        onType={typePhone}
        onLeave={leave('notifyPhone', phone)}
      />
    </div>
  );
}

/** While the person types, a dataset is renamed a little later; it is named for good when the field is left. */
function NameField(props: BookingSetupStepsProps & Pick<StepFieldsProps, 'told'>): ReactNode {
  const { name, isDataset, onRename, told } = props;
  const { t } = useTranslation();
  // Null while nobody is typing; the field then shows the name it is given, also when that changes
  // from outside.
  const [typed, setTyped] = useState<string | null>(null);
  // Kept in a ref because it has to last from one drawing to the next without causing another.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // When the step goes away, a rename that still waits is dropped.
  useEffect(() => () => clearTimeout(timer.current), []);
  const rename = async (text: string): Promise<void> => {
    // The untrimmed text stays in the field, so a space between two words can be typed without
    // being taken away.
    const wanted = text.trim();
    // A dataset always has a name.
    if (wanted !== name && (wanted || !isDataset)) await onRename(wanted);
  };
  const onType = (text: string): void => {
    setTyped(text);
    // Each letter starts the wait again: a word typed without a pause of 800 ms makes one rename.
    // Outside a dataset there is no timer, and the name goes out when the field is left.
    clearTimeout(timer.current);
    if (isDataset) timer.current = setTimeout(() => told(rename(text)), RENAMES_AFTER_MS);
  };
  const onLeave = (): void => {
    // Stops the waiting rename, or the same name could be sent a second time.
    clearTimeout(timer.current);
    // The typed text stays until the rename has settled, so the old name doesn't flash up in
    // between. If a dataset's name was emptied, nothing is sent and the field returns to the
    // present name.
    if (typed !== null) told(rename(typed).finally(() => setTyped(null)));
  };
  return (
    <TextField
      label={t('booking.setup.nameLabel')}
      text={typed ?? name}
      maxLength={LONGEST_NAME}
      data-testid="booking-name"
      onType={onType}
      onLeave={onLeave}
    />
  );
}

interface SwitchRowProps {
  label: string;
  isOn: boolean;
  testId: string;
  onChange(isOn: boolean): void;
}

function SwitchRow({ label, ...more }: SwitchRowProps): ReactNode {
  // The switch carries the label for screen readers, so the visible text is hidden from them and
  // not read out twice.
  return (
    <div className="bk-switch">
      <span aria-hidden="true">{label}</span>
      <Switch {...more} label={label} />
    </div>
  );
}
