// None of the person's computers searches: they pick the files by hand, on this device.

import { Plus, X } from 'lucide-react';
import { type ReactNode, useId, useRef, useState } from 'react';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { retryTimeText } from '#shared/teammate/words/relative-time.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { TEAMMATE_PRODUCT } from '../../../core/words/translate.ts';
import { TransferLine } from '../transfers/transfer-lines.tsx';
import { receiverName } from './choose/receiver.ts';
import type { DockProps } from './pieces/dock-props.ts';
import { ElsewhereDoor, useElsewhere } from './pieces/elsewhere.tsx';
import { FilePicture } from './pieces/file-picture.tsx';
import { isTooManyNewDevices, newDevicesRetryAt } from './pieces/new-devices.ts';
import { SendFailed } from './pieces/send-failed.tsx';
import { SendFoot } from './pieces/send-foot.tsx';
import { severalFiles } from './pieces/several-files.ts';
import { Shell } from './pieces/shell.tsx';
import { useDecision } from './pieces/use-decision.ts';

/**
 * Rendered only in the native shell, so elsewhere its code isn't asked for.
 */
const PhotosAtHand = lazyNamed(() => import('../../phone/at-hand/photos-at-hand.tsx'), 'PhotosAtHand');

const log = createLogger('teammate');

/** By the ask's target: the person may look at another thread before they send them. A page that is loaded again has no files. */
const CHOSEN = new Map<string, readonly File[]>();

/**
 * Holds the picked files in state for drawing and in `CHOSEN` for coming back to the thread.
 * Sending and declining both go through `decide`, which also gives `isBusy`; while that is true
 * the list can't be changed.
 */
export function AnswerSheetDock(props: DockProps): ReactNode {
  const { r, env, isNew, keyBlocked } = props;
  const { t, locale, tm, host } = env;
  const labelId = useId();
  const picker = useRef<HTMLInputElement>(null);
  // The function form reads the map at the first render only. Coming back to a thread whose ask
  // has three files picked starts with those three.
  const [files, setFiles] = useState(() => CHOSEN.get(r.target.id) ?? []);
  const { decide, isBusy, leaving, say } = useDecision(props);
  const elsewhere = useElsewhere(props);
  const name = receiverName(r, env);

  // The only way the list changes while the dock is in use. It writes the map and the state
  // together, so that they can't differ when the dock is mounted again.
  const choose = (chosen: readonly File[]): void => {
    CHOSEN.set(r.target.id, chosen);
    setFiles(chosen);
  };
  // New files go after the earlier ones. The check is needed besides the disabled buttons, because
  // a file dialog opened before sending can still answer during it.
  const add = (chosen: readonly File[]): void => {
    if (!isBusy) choose([...files, ...chosen]);
  };
  // Compares the objects, not the names. A file picked in two rounds of the dialog is two `File`
  // objects, so leaving out one row keeps the other.
  const leaveOut = (file: File): void => choose(files.filter((one) => one !== file));
  /** The dock still shows them while it leaves. */
  const forget = (): void => void CHOSEN.delete(r.target.id);

  // Does nothing while busy, with no file, on a host that can't send chosen files, or while the
  // key is blocked. `more` only decides the note: one file gives its own name, two or more give
  // the words of `severalFiles`.
  async function send(): Promise<void> {
    const [first, ...more] = files;
    if (isBusy || !first || !host.sendChosenFiles || keyBlocked) return;
    // Kept in a constant so that it is still known to be defined inside `tell`, which runs later.
    // `call` then gives the method its host back as `this`.
    const sendFiles = host.sendChosenFiles;
    await decide({
      decision: 'send',
      leavesLate: true,
      tell: () => sendFiles.call(host, r.target.id, [...files]),
      note: { title: more.length ? severalFiles(t, files) : first.name },
      log: '[teammate-answer-sheet] send failed',
      onFailure,
      afterwards: forget,
    });
  }

  function onFailure(failure: unknown): void {
    // Anything can be thrown. `Object(null)` and `Object(undefined)` give an empty object, so
    // taking the fields out can't throw a second time; `code` is then undefined and the general
    // words are said.
    const { code, message } = Object(failure) as { code?: unknown; message?: unknown };
    // One of the two has ended it: there is nothing left to say.
    if (code === 'STOPPED') return;
    // Has its own words, as waiting helps here: they name the hourly limit and when to try again.
    // `time` is handed over as a function that formats the moment for the locale it is given. It
    // returns before the log, so this case leaves no warning.
    if (isTooManyNewDevices(failure)) {
      const time = (locale: string) => retryTimeText(newDevicesRetryAt(failure), locale);
      const count = TEAMMATE_LIMITS.deviceRegistrationsPerHour;
      say(t('teammate.state.newDevicesLine', { product: TEAMMATE_PRODUCT.name, count, time }));
      return;
    }
    // Logs how many files there were, not their names, and at most 120 characters of the message.
    log.warn('[teammate-answer-sheet] send failed', {
      status: statusOf(failure),
      code,
      message: String(message).slice(0, 120),
      files: files.length,
    });
    say(t('teammate.requests.decideFailed'));
  }

  // Needs no files and doesn't look at `keyBlocked`, so the person can still say no when sending
  // is barred. Files already picked are forgotten as well.
  const decline = (): Promise<void> =>
    decide({
      decision: 'decline',
      tell: () => tm.actions.decide(r, 'decline'),
      log: '[teammate-answer-sheet] decline failed',
      facts: { decision: 'decline' },
      afterwards: forget,
    });

  // One file uses `sendTo`, two or more `sendNTo` with the count. With none the foot gets null for
  // its label, so this key isn't used.
  const sendKey = files.length > 1 ? 'teammate.thread.sendNTo' : 'teammate.thread.sendTo';
  // Takes the place of the whole dock. It stands after all the hooks, because React needs the same
  // hooks in the same order at each render.
  if (elsewhere.card) return elsewhere.card;
  return (
    <Shell
      isNew={isNew}
      leaving={leaving}
      labelId={labelId}
      target={r.target.id}
      keyBlocked={keyBlocked}
      foot={
        <SendFoot
          isBusy={isBusy}
          send={files.length > 0 ? t(sendKey, { count: files.length, name }) : null}
          canSend={!keyBlocked}
          onSend={() => void send()}
          onDecline={() => void decline()}
        />
      }
    >
      <SendFailed r={r} env={env} />
      <h2 id={labelId}>{t('teammate.thread.pickForQ', { name })}</h2>
      <p className="tt-lede">
        {t(isBusy ? 'teammate.thread.pickedGo' : 'teammate.thread.pickForLine', { name })}
      </p>
      {files.length > 0 && (
        <ul className="tt-picked">
          {files.map((file, at) => (
            <li key={at}>
              <FilePicture file={file} />
              <bdi>{file.name}</bdi>
              <small>{formatBytes(file.size, locale)}</small>
              <IconButton
                label={t('teammate.thread.leaveOut', { name: file.name })}
                disabled={isBusy}
                onClick={() => leaveOut(file)}
              >
                <X size={16} aria-hidden="true" />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      {isBusy && r.target.transfer && <TransferLine env={env} transfer={r.target.transfer} />}
      <Button
        look="outline"
        disabled={isBusy}
        testId="teammate-pick-files"
        onClick={() => picker.current!.click()}
      >
        <Plus size={16} aria-hidden="true" />
        {t(files.length > 0 ? 'teammate.thread.pickMore' : 'teammate.thread.pickFiles')}
      </Button>
      {isNativeShell() && (
        <PhotosAtHand
          picked={files}
          disabled={isBusy}
          onToggle={(photo) => (files.includes(photo) ? leaveOut(photo) : add([photo]))}
        />
      )}
      {elsewhere.open && files.length === 0 && (
        <ElsewhereDoor onOpen={elsewhere.open}>{t('teammate.thread.lookHere')}</ElsewhereDoor>
      )}
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        aria-label={t('teammate.thread.pickFiles')}
        onChange={({ target }) => {
          // Copied into an array before the value is cleared below, since clearing it also empties
          // the input's file list. A cancelled dialog may give no files, and then nothing is
          // added.
          add([...(target.files ?? [])]);
          // The same file can be picked again after it was left out.
          target.value = '';
        }}
      />
    </Shell>
  );
}
