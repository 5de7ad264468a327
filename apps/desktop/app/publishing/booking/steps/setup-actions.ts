// What the steps of the setup do. The larger changes run one at a time: while one runs, another is ignored. A switch shows
// its new state at once, and the service's again when that fails.
import { useRef, useState } from 'react';
import type { BookingPatch, BookingService } from '#shared/service/booking.ts';
import { DAY_NAMES_SHORT } from '#shared/service/booking-hours.ts';
import { OPEN_CALENDAR_SYNC_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { type BusinessGroup, groupWithId, uiGroupForProfile } from '../groups.ts';
import type { BookingFacts } from '../requests.ts';
import type { OnProfilePatch, OnToolCall } from '../use-booking.ts';
import {
  capacityCall,
  centsOf,
  dollarsOf,
  servicesOfGroup,
  USUAL_FEE_CENTS,
  withLength,
} from './tool-calls.ts';
import { useDraft } from './use-draft.ts';

export interface SetupWrites {
  /** An action that needs a missing one does nothing. */
  onToolCall?: OnToolCall;
  onProfilePatch?: OnProfilePatch;
}

type SwitchName = 'fee' | 'backfill' | 'calendar';

/**
 * The larger changes and the switches all pass through `alone` and so share one lock; `patch`
 * called directly and `commitFee` don't take it.
 */
export function useSetupActions(facts: BookingFacts, initialUiGroup: string | null, writes: SetupWrites) {
  const { onToolCall, onProfilePatch } = writes;
  const { services = [], weeklyRules = [] } = facts;
  const profile = facts.profile ?? {};
  const [busy, setBusy] = useState<string | null>(null);
  // A ref, since a second press can come before the next render, when `busy` would still be null
  // in the old closure. `busy` is for display.
  const running = useRef(false);
  /** The kind of business that was being set up when something failed. */
  const halfway = useRef<string | null>(null);
  // What a switch shows while its change runs. Undefined leaves it to the profile; false doesn't,
  // because the readers use `??`.
  const [shown, setShown] = useState<Partial<Record<SwitchName, boolean>>>({});
  const [feeText, typeFee] = useDraft(dollarsOf(profile.depositAmountCents));
  /** The amount that the fee is being switched on with; another one may be typed before the service answers. */
  const newFee = useRef<number | null>(null);
  const group = groupWithId(uiGroupForProfile(profile) ?? initialUiGroup);
  const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;

  // A change that comes while another runs is dropped, not queued, and its promise resolves as if
  // done. An error of `change` reaches the caller after the lock is released.
  const alone = async (name: string, change: () => Promise<void>): Promise<void> => {
    if (running.current) return;
    running.current = true;
    setBusy(name);
    try {
      await change();
    } finally {
      running.current = false;
      setBusy(null);
    }
  };
  const flip = (name: SwitchName, isOn: boolean, change: () => Promise<void>): Promise<void> =>
    alone(name, async () => {
      setShown((now) => ({ ...now, [name]: isOn }));
      try {
        await change();
      } finally {
        // Runs after success and failure alike; from here the profile decides again what the
        // switch shows.
        setShown((now) => ({ ...now, [name]: undefined }));
      }
    });
  const patch = async (changes: BookingPatch): Promise<void> => {
    if (onProfilePatch && Object.keys(changes).length > 0) await onProfilePatch(changes);
  };

  return {
    busy,
    group,
    profile,
    feeText,
    typeFee,
    isFeeOn: shown.fee ?? profile.depositEnabled === true,
    isBackfillOn: shown.backfill ?? profile.autoBackfillEnabled === true,
    isCalendarOn: shown.calendar ?? profile.calendarSyncEnabled === true,
    patch,

    async pickGroup(picked: BusinessGroup): Promise<void> {
      // Pressed once more, it would open the days again that the business has closed.
      const isKnown = picked.id === profile.metadata?.uiGroup && weeklyRules.length > 0;
      // The kind already in place is ignored, unless an earlier attempt at it stopped partway:
      // then pressing it again runs all the calls once more.
      if (!onToolCall || (isKnown && halfway.current !== picked.id)) return;
      await alone(`group-${picked.id}`, async () => {
        // Set before the first call and cleared after the last, so an error in between leaves the
        // mark standing.
        halfway.current = picked.id;
        const { serverCategory, slotMinutes, defaultStart, defaultEnd, basicFee } = picked;
        const hours = { start: defaultStart, end: defaultEnd };
        await onToolCall('setBusinessIdentity', { category: serverCategory, uiGroup: picked.id, timezone });
        // Services that exist keep their names and get the new length; the usual ones of the kind
        // are put in only where there are none.
        await onToolCall('setServices', ({ services: own = services }) => ({
          services: own.length > 0 ? withLength(own, slotMinutes) : servicesOfGroup(picked),
        }));
        await onToolCall('setHours', { weekly: DAY_NAMES_SHORT.map((day) => ({ day, ...hours })) });
        await onToolCall('setCapacity', { default: picked.capacityPerWindow });
        const amountCents = basicFee ? picked.basicFeeCents : null;
        await onToolCall('setDepositPolicy', { enabled: basicFee, amountCents });
        if (basicFee) typeFee(dollarsOf(amountCents));
        halfway.current = null;
      });
    },

    async pickLength(minutes: number): Promise<void> {
      if (!onToolCall) return;
      const changed = (own: readonly BookingService[]): BookingService[] => {
        // Falsy when there are services or no kind is known; `withLength` then sets the length,
        // and makes one appointment out of an empty list.
        const usual = own.length === 0 && group && servicesOfGroup(group);
        if (!usual) return withLength(own, minutes);
        return usual.map((service) => ({ ...service, durationMinutes: minutes }));
      };
      await alone('length', () =>
        onToolCall('setServices', (now) => ({ services: changed(now.services ?? services) })),
      );
    },

    async setDayCapacity(day: number, value: number): Promise<void> {
      if (!onToolCall) return;
      // The call names every day, so it is built from the rules handed in when it is made; older
      // ones could undo a change to another day.
      await alone('capacity', () =>
        onToolCall('setCapacity', (now) => capacityCall(now.weeklyRules ?? weeklyRules, day, value)),
      );
    },

    async switchFee(enabled: boolean): Promise<void> {
      if (!onToolCall) return;
      // `||` passes over 0 as well as null: "25" gives 2500, while "0" or an empty text takes the
      // kind's fee, or else 5000.
      const amountCents = enabled ? centsOf(feeText) || group?.basicFeeCents || USUAL_FEE_CENTS : null;
      await flip('fee', enabled, async () => {
        newFee.current = amountCents;
        if (enabled) typeFee(dollarsOf(amountCents));
        if (!profile.id) await onToolCall('setBusinessIdentity', { category: 'other', timezone });
        let told: number | null;
        // An amount committed while a call is under way goes out in another round: with 2500 being
        // sent and 40 typed, `newFee` is 4000, differs from `told`, and is sent next.
        do {
          told = newFee.current;
          await onToolCall('setDepositPolicy', { enabled, amountCents: told });
        } while (told !== newFee.current);
      });
    },

    async commitFee(): Promise<void> {
      const amountCents = centsOf(feeText);
      if (!onToolCall || amountCents === null) return;
      // `shown.fee` is true only while the fee is being switched on; the amount is then left to
      // the loop in `switchFee` instead of being sent beside it.
      if (shown.fee) newFee.current = amountCents;
      else if (profile.depositEnabled && amountCents !== profile.depositAmountCents)
        await onToolCall('setDepositPolicy', { enabled: true, amountCents });
    },

    async switchBackfill(autoBackfillEnabled: boolean): Promise<void> {
      if (onProfilePatch) await flip('backfill', autoBackfillEnabled, () => patch({ autoBackfillEnabled }));
    },

    async switchCalendar(calendarSyncEnabled: boolean): Promise<void> {
      if (!onProfilePatch) return;
      await flip('calendar', calendarSyncEnabled, async () => {
        await patch({ calendarSyncEnabled });
        // Reached only once the patch has gone through; if it fails, the calendar's dialog isn't
        // asked for.
        if (calendarSyncEnabled) sendWindowEvent(OPEN_CALENDAR_SYNC_EVENT);
      });
    },
  };
}

export type SetupActions = ReturnType<typeof useSetupActions>;
