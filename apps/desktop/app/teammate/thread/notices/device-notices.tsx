// Devices that have appeared: the person's own, which may be somebody else's, and those of people they work with.
import { MonitorSmartphone, ShieldQuestion } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { AgentDeviceNotice } from '#shared/shell/teammate-agent.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { firstOf } from '../people/names.ts';
import { SafetyCode } from '../people/safety-code.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { Note } from './note.tsx';

/**
 * Without `only`, each notice is drawn; without `threadName`, the texts get a name made from an
 * empty one.
 */
export interface DeviceNoticesProps extends Pick<ThreadEnv, 'tm' | 'say'> {
  only?(notice: AgentDeviceNotice): boolean;
  /** Whose thread it is, for devices of theirs. */
  threadName?: string;
}

export function DeviceNotices({ tm, say, only = () => true, threadName = '' }: DeviceNoticesProps): ReactNode {
  const notices: readonly AgentDeviceNotice[] = tm.state.deviceNotices;
  return sortedNotices(notices.filter(only)).map((notice) => (
    <Notice key={notice.deviceId} notice={notice} tm={tm} say={say} threadName={threadName} />
  ));
}

/** What waits for an answer first, then what lasts, then the person's own. */
export function sortedNotices(notices: readonly AgentDeviceNotice[]): AgentDeviceNotice[] {
  // The first mark that fits decides: a notice that needs confirming and is also standing ranks 0,
  // not 1.
  const rank = ({ needsConfirm, standing, own }: AgentDeviceNotice): number =>
    needsConfirm ? 0 : standing ? 1 : own ? 2 : 3;
  // Makes a new array, as the one given may belong to the model's state. The sort is stable, so
  // notices of equal rank keep their order.
  return notices.toSorted((a, b) => rank(a) - rank(b));
}

type Answer = 'confirm' | 'reject' | 'dismiss';

interface NoticeProps extends Required<Pick<DeviceNoticesProps, 'tm' | 'say' | 'threadName'>> {
  notice: AgentDeviceNotice;
}

/**
 * `tabReach` overrides the other marks: it picks the words and its own pair of buttons, and hides
 * the safety code.
 */
function Notice({ notice, tm, say, threadName }: NoticeProps): ReactNode {
  const { t } = useTranslation();
  const { isBusy, answer } = useAnswers(notice, { tm, say });
  const { own, needsConfirm, tabReach, safetyCode, name } = notice;
  // Picks the group of texts, first match first. An own device that needs confirming gives
  // "teammate.devices.new.ask", and one that does not gives "teammate.devices.new.own". The title
  // and the line below are both looked up under it, so a new group needs both.
  const words = `teammate.devices.new.${tabReach ? 'reach' : !own ? 'theirs' : needsConfirm ? 'ask' : 'own'}`;
  const device = name || t('teammate.devices.new.unnamed');
  const button = (way: Answer, label: string): ReactNode => (
    <Button disabled={isBusy} onClick={() => answer(way)}>
      {t(label)}
    </Button>
  );
  // For `tabReach` the refusing button dismisses the notice and does not reject the device.
  // Otherwise an own device can be rejected whether or not it needs confirming, and a notice that
  // needs confirming has no plain "ok" to wave it away. The line for a device without a name has
  // its own text only when the device is not one's own.
  return (
    <Note
      testId="teammate-device-notice"
      icon={needsConfirm ? <ShieldQuestion size={18} /> : <MonitorSmartphone size={18} />}
      isWarning={needsConfirm}
      title={t(`${words}.title`, { device, name: firstOf(threadName) })}
      ways={
        <>
          {tabReach && button('confirm', 'teammate.devices.new.allow')}
          {tabReach && button('dismiss', 'teammate.devices.new.refuse')}
          {!tabReach && needsConfirm && button('confirm', 'teammate.devices.new.mine')}
          {!tabReach && own && button('reject', 'teammate.devices.new.notMine')}
          {!tabReach && !needsConfirm && button('dismiss', 'teammate.devices.new.ok')}
        </>
      }
    >
      <p>{t(`${words}.${name || own ? 'line' : 'unnamed'}`, { device, name: firstOf(threadName) })}</p>
      {safetyCode && !tabReach && <SafetyCode code={safetyCode} />}
    </Note>
  );
}

/** One answer at a time. */
function useAnswers({ deviceId, own }: AgentDeviceNotice, { tm, say }: Pick<ThreadEnv, 'tm' | 'say'>) {
  const { t } = useTranslation();
  const { confirmDevice, rejectDevice, dismissDeviceNotice } = tm.actions;
  // Keyed by `Answer`, so an answer added to that type needs its action here.
  const act = { confirm: confirmDevice, reject: rejectDevice, dismiss: dismissDeviceNotice };
  const [isBusy, setBusy] = useState(false);
  // A ref beside the state, because `isBusy` changes only with the next drawing: two quick clicks
  // would both still see false, while the ref stops the second at once.
  const isRunning = useRef(false);
  async function answer(way: Answer): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      await act[way](deviceId);
      // Only a rejection is confirmed in words; the other two answers end without a message.
      if (way === 'reject') say(t(own ? 'teammateStandalone.devices.rejected' : 'teammate.devices.rejected'));
    } catch (error) {
      const device = deviceId.slice(0, 8);
      // `Object(error)` lets even a thrown null be logged, with no message, instead of throwing
      // again inside the catch. Only the first eight characters of the device's id go to the log.
      log.warn('[teammate-device] action failed', { action: way, device, message: Object(error).message });
      say(t('teammate.requests.decideFailed'));
    } finally {
      // Released after a failure as well, so that the person can answer again.
      isRunning.current = false;
      setBusy(false);
    }
  }
  return { isBusy, answer };
}

/**
 * Can stand last: it is read only when an answer fails, long after the module has loaded.
 */
const log = createLogger('teammate');
