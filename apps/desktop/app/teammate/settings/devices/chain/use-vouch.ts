// How this computer adds a device of its person: one whose pairing code was read here or that has scanned this computer's, or
// one that shows the same six digits.
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { JoiningDevice, Voucher } from '#shared/teammate/chain/chain-ui.ts';
import type { ConfirmedKind } from '#shared/teammate/records/trust.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { pause } from '../../../../core/pause.ts';
import { isGivenUp } from '../../../../core/service/failure-words.ts';
import { useIsShown } from '../../../../core/service/use-is-shown.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { orNull, waitFor } from './join-loops.ts';
import { joinedName } from './joined-name.ts';
import { kindMismatch } from './kind-question.tsx';

/**
 * The digits come from the answer that `pick` waited for. The label is worked out once at that
 * moment, so `confirm` reports the device under the same name that the question showed.
 */
export interface CodeToCompare extends JoiningDevice {
  code: string;
  label: string;
}

/**
 * What a device says of itself. `noteMismatch` holds it against the answer that the person gave.
 */
export interface AddedDevice {
  kind: string;
  platform: string;
}

/**
 * `vouch` and `pollMs` are dependencies of both effects, so a `vouch` object made anew on each
 * render would restart the loops each time. `onAdded` runs only after the device was accepted, and
 * before the question is cleared.
 */
export interface VouchOptions {
  vouch: Voucher;
  pollMs: number;
  t: Translate;
  onAdded(label: string, device: AddedDevice): void;
}

/**
 * A device gets to the question in two ways: as `found`, from a scan or a typed pairing code, or
 * as `code`, from a row that was picked. `add` finishes the first way and `confirm` the second.
 * Both need `answer`, and a failure leaves the question open for another try.
 */
export function useVouch({ vouch, pollMs, t, onAdded }: VouchOptions) {
  const [found, setFound] = useState<JoiningDevice | null>(null);
  const [text, setText] = useState('');
  const [joining, setJoining] = useState<readonly { pairingId: string; name: string | null }[]>([]);
  const [code, setCode] = useState<CodeToCompare | null>(null);
  const [answer, setAnswer] = useState<ConfirmedKind | null>(null);
  const [msg, setMsg] = useState('');
  const [link, setLink] = useState('');
  const isShown = useIsShown();
  // While a question is open both loops rest. Closing it turns this false, which starts them again
  // with a fresh pairing code and a fresh list.
  const isAsking = found !== null || code !== null;
  // The wait in `pick` starts with a click, so it has no effect cleanup to stop it and asks
  // `isShown` instead.
  const waiting = { pollMs, goesOn: isShown };

  // Whoever scans this computer's code is found by it.
  useEffect(() => {
    if (isAsking) return;
    // Each run of the effect has its own flag. A reply that arrives after the cleanup finds it
    // false and can't put up an outdated link.
    let goesOn = true;
    const look = async (): Promise<void> => {
      const shown = await vouch.showQr();
      if (!goesOn) return;
      setLink(shown.link);
      const scanned = await waitFor(
        orNull(() => vouch.scannedBy(shown.pairingId)),
        { pollMs, goesOn: () => goesOn },
      );
      // A code that ran out is replaced by starting over, so a new link is shown for as long as
      // the effect lives.
      if (scanned === 'expired') return look();
      if (scanned !== 'left') setFound(scanned.answer);
    };
    // A failure here is only logged. Typing a code and comparing digits still work without the
    // picture.
    look().catch((error) => log.warn('pairing code not shown', { message: errCode(error) }));
    return () => {
      goesOn = false;
    };
  }, [vouch, pollMs, isAsking]);

  // Those that want to compare six digits.
  useEffect(() => {
    if (isAsking) return;
    let goesOn = true;
    const look = async (): Promise<void> => {
      while (goesOn) {
        // A failed request counts as null and leaves the last list standing, so rows don't vanish
        // over one lost reply.
        const now = await vouch.joining().catch(() => null);
        if (now && goesOn) setJoining(now);
        // The pause also follows a failure, so a service that is down isn't asked without a break.
        await pause(pollMs);
      }
    };
    void look();
    return () => {
      goesOn = false;
    };
  }, [vouch, pollMs, isAsking]);

  function refused(what: string, error: unknown): void {
    // Someone who cancels knows it already, so neither the log nor the message changes.
    if (cancelled(error)) return;
    log.warn(what, { message: errCode(error) });
    setMsg(t('teammate.mydev.refused'));
  }

  return {
    found,
    text,
    joining,
    code,
    answer,
    setAnswer,
    msg,
    link,

    /** The pairing code of a device, typed or pasted. */
    async read(typed: string): Promise<void> {
      // Set before anything is awaited, because the input shows this state and would otherwise lag
      // behind the typing.
      setText(typed);
      setMsg('');
      if (!typed.trim()) return;
      try {
        const device = await vouch.read(typed);
        if (device) setFound(device);
        else setMsg(t('teammate.mydev.noCode'));
      } catch (error) {
        refused('pairing code not read', error);
      }
    },

    /** Adds the device that was found. */
    async add(): Promise<void> {
      if (!found || !answer) return;
      noteMismatch(found, answer);
      try {
        // Everything below waits for this. If it throws, `found` and `answer` stay and the person
        // can press again.
        await vouch.addCode(found.pairingId, reasonFor(t, answer), answer);
        onAdded(joinedName(t, found), found);
        setFound(null);
        setAnswer(null);
        setText('');
        setMsg('');
      } catch (error) {
        refused('device not added', error);
      }
    },

    async pick(pairingId: string): Promise<void> {
      setMsg('');
      // The name comes from the polled list, while kind and platform come with the later answer.
      // An id that isn't in the list gives null.
      const name = joining.find((one) => one.pairingId === pairingId)?.name ?? null;
      try {
        if (!(await vouch.pick(pairingId))) return setMsg(t('teammate.mydev.refused'));
        const told = await waitFor(() => vouch.codeOf(pairingId), waiting);
        if (told === 'left') return;
        if (told === 'expired') return setMsg(t('teammate.mydev.expired'));
        if (told.answer === 'bad') return setMsg(t('teammate.mydev.refused'));
        const { kind, platform } = told.answer;
        // An answer given for another device must not count for this one.
        setAnswer(null);
        setCode({ ...told.answer, pairingId, label: joinedName(t, { kind, platform, name }) });
      } catch (error) {
        refused('code pairing failed', error);
      }
    },

    /** Adds the device whose code was the same. */
    async confirm(): Promise<void> {
      if (!code || !answer) return;
      noteMismatch(code, answer);
      try {
        await vouch.confirm(code.pairingId, reasonFor(t, answer), answer);
        onAdded(code.label, code);
        setCode(null);
        setAnswer(null);
        // The list was not polled during the question, so it would still offer the device just
        // added until the next reply.
        setJoining([]);
        setMsg('');
      } catch (error) {
        refused('device not added', error);
      }
    },

    /** It isn't the person's device, or another one is to be added. */
    leave(): void {
      setFound(null);
      setCode(null);
      setAnswer(null);
      setText('');
      setMsg('');
    },
  };
}

export type Vouch = ReturnType<typeof useVouch>;

/** What the person agrees to, where the system asks them to unlock it. */
function reasonFor(t: Translate, answer: ConfirmedKind): string {
  // The key is built from the answer, so a new `ConfirmedKind` needs words of its own under this
  // prefix.
  return t(`teammate.mydev.reason.${answer}`);
}

/**
 * It only writes to the log, before the request is sent. The person's answer stands, even against
 * what the device says.
 */
function noteMismatch(device: AddedDevice, answer: ConfirmedKind): void {
  const says = kindMismatch(device, answer);
  if (says) log.warn('a device is added as something else than it says', { says, answer });
}

/** By the person, where the system asked them. */
function cancelled(error: unknown): boolean {
  // Case doesn't matter and a part is enough: `UserCancelled` and `CANCELED` both match.
  return isGivenUp(error) || /cancel/i.test(errCode(error));
}

const log = createLogger('teammate');
