// Below the list: what has become of a send or an ask, whom Enter would ask, and the way back to the last answers.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { readsAsRule } from '../../thread/extensions/registry.ts';
import { isMyself } from '../people/destination.ts';
import { countOf } from '../results/all/open-set.ts';
import { names } from '../results/names.ts';
import { CutShortLine } from '../sending/cut-short-line.tsx';
import { lineWords as sendWords, sentence } from '../sending/send-words.ts';
import { UnsentLine } from '../sending/unsent-line.tsx';
import { waitWords } from '../sending/wait-words.ts';
import { useSelfReach } from '../session/use-self-reach.ts';
import type { SendLine } from './direct-send.ts';
import { Earlier, whoIsAsked } from './earlier.tsx';
import type { PanelState } from './use-panel.ts';

export interface PanelFootProps {
  t: Translate;
  locale: string;
  host: TeammateHost;
  panel: PanelState;
  /**
   * Without it the button that makes a rule stays away; with it, the button hands over the trimmed
   * line.
   */
  onWithoutAsking?: ((said?: string) => void) | undefined;
  onInvite?: (() => void) | undefined;
}

/**
 * Has no state of its own: what it shows follows from the panel's. The buttons for reviewing a
 * send, for picked files and for a whole list send nothing themselves. They set layers.sendFor, to
 * a ref or to the key of the whole list, and are gone while it isn't null. The button that sends
 * at once needs an armed line, a chosen file, fewer than two picked ones and a recipient other
 * than the person.
 */
export function PanelFoot({ t, locale, host, panel, onWithoutAsking, onInvite }: PanelFootProps): ReactNode {
  const { summon, direct, asks, isHome, nameRows, chosen, files, armed, picked, layers, setLayers, flow } =
    panel;
  const { dest, error, busy, sent, isSentShown } = summon;
  // The line can stand for a question only past the home view, with no names on offer, no sent
  // question on show and no recipients being chosen. panel.asks then decides between the ask
  // button and Elsewhere.
  const isAsking = !isHome && nameRows.length === 0 && !isSentShown && layers.sendFor === null;
  // Undefined when nothing is chosen or the chosen ref has left the files, and then the button
  // that sends at once is missing.
  const row = files.find(({ ref }) => ref === chosen);
  // An error goes before the line of a direct send, so the two never share the status.
  const status = error ? t(`teammate.w3.summon.error.${error}`) : direct.line && lineWords(t, direct.line);
  // Null as soon as the status has words. That also takes away the flow's stop and again buttons,
  // which would otherwise stand beside words about something else.
  const sends = status ? null : sendWords(flow, t, locale);
  // A run that is done with 0 sent has reached nobody, so nothing is said about waiting. Done with
  // 2 sent, the waiting words may follow.
  const hasGone = sends && flow.sends.progress?.done && flow.sends.progress.sent > 0;
  // Where there are such words, the paragraph puts the sends first, as a sentence, then a blank,
  // then these.
  const waits = hasGone && waitWords(t, flow.sends.last, summon.d.members ?? []);
  // Undo follows whatever the status speaks of: the flow's while its words show, otherwise that of
  // the direct send. It is held back as long as the flow can still be stopped, so stop and undo
  // don't stand side by side.
  const undo = sends ? flow.sends.undo : direct.undo;
  return (
    <div className="sm-foot">
      <p role="status">{status || (waits ? `${sentence(sends!)} ${waits}` : sends)}</p>
      {sends && flow.sends.stop && (
        <Button look="outline" testId="summon-stop" onClick={flow.sends.stop}>
          {t('teammate.all.progress.stop')}
        </Button>
      )}
      {undo && !flow.sends.stop && (
        <Button look="outline" testId="summon-undo" onClick={undo}>
          {t('teammate.all.progress.undo')}
        </Button>
      )}
      {sends && flow.sends.again && (
        <Button look="outline" testId="summon-send-again" onClick={flow.sends.again}>
          {t('teammate.w3.send.again')}
        </Button>
      )}
      {direct.line?.ref && layers.sendFor === null && (
        <Button
          look="outline"
          testId="summon-send-review"
          onClick={() => setLayers({ ...layers, sendFor: direct.line!.ref! })}
        >
          {t('teammate.w3.send.review')}
        </Button>
      )}
      {armed && row && picked.refs.length < 2 && !isMyself(dest) && host.mine?.send && (
        <Button look="outline" testId="summon-send" onClick={() => void direct.send(row, dest)}>
          {t('teammate.w3.summon.sendTo', { names: whoIsAsked(t, dest) })}
        </Button>
      )}
      {picked.refs.length > 1 && panel.canSend && layers.sendFor === null && (
        <Button
          look="outline"
          testId="summon-send-picked"
          onClick={() => setLayers({ ...layers, sendFor: picked.refs[0]! })}
        >
          {t('teammate.w3.send.picked', { n: picked.refs.length.toLocaleString(locale) })}
        </Button>
      )}
      {layers.whole && panel.canSend && layers.sendFor === null && (
        <Button
          look="outline"
          testId="summon-send-whole"
          disabled={countOf(layers.whole) === 0}
          onClick={() => setLayers({ ...layers, sendFor: layers.whole!.key })}
        >
          {t('teammate.w3.send.picked', { n: countOf(layers.whole).toLocaleString(locale) })}
        </Button>
      )}
      {flow.plan && flow.ctx.step === 'results' && files.length > 0 && (
        <Button
          look="primary"
          testId="summon-send-sentence"
          onMouseDown={(event) => event.preventDefault()}
          onClick={flow.begin}
        >
          {t('teammate.w3.send.chosen', { names: flow.plan.to })}
          <span className="ds-key" aria-hidden="true">
            ↵
          </span>
        </Button>
      )}
      {isAsking && asks && (
        <Button look="primary" busy={busy} testId="summon-ask" onClick={() => void summon.ask()}>
          {t('teammate.w3.summon.ask', { names: whoIsAsked(t, dest) })}
          {chosen === null && (
            <span className="ds-key" aria-hidden="true">
              ↵
            </span>
          )}
        </Button>
      )}
      {isAsking && !asks && !flow.plan && <Elsewhere t={t} host={host} panel={panel} onInvite={onInvite} />}
      {onWithoutAsking && !isHome && readsAsRule(summon.text) && (
        <Button look="outline" testId="summon-rule" onClick={() => onWithoutAsking(summon.text.trim())}>
          {t('teammate.remember.makeRule')}
        </Button>
      )}
      {isHome && !isSentShown && <UnsentLine t={t} host={host} d={summon.d} sends={flow.sends} />}
      {isHome && !isSentShown && <CutShortLine t={t} host={host} d={summon.d} sends={flow.sends} />}
      {sent && !isSentShown && isHome && <Earlier summon={summon} t={t} />}
    </div>
  );
}

/** Nothing was found here: others may have it, or another computer of the person's. */
function Elsewhere({ t, host, panel, onInvite }: Omit<PanelFootProps, 'locale'>): ReactNode {
  // The button for asking somebody gives type the whole line again, its trailing blanks cut and an
  // @ behind: "lease " becomes "lease @". It needs people to choose from; with none, the
  // invitation takes its place if onInvite is there.
  const { summon, isAnswered, files, type } = panel;
  const { mine, text, d, busy } = summon;
  // Zero files count as missing only once the search is complete. An empty answer that is still
  // growing offers nothing yet.
  const isMissing = isAnswered && mine?.complete === true && files.length === 0;
  // Stands above the early return because a hook has to run in each render, whether or not
  // anything is missing.
  const { state } = useSelfReach(host, isMissing);
  if (!isMissing) return null;
  return (
    <>
      {state === 'ready' && (
        <Button look="outline" busy={busy} onClick={() => void summon.ask()}>
          {t('teammate.w3.summon.askComputers')}
        </Button>
      )}
      {d.people.length > 0 && (
        <Button
          look="outline"
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => type(`${text.trimEnd()} @`)}
        >
          {t('teammate.w3.summon.askSomebody')}
        </Button>
      )}
      {d.people.length === 0 && onInvite && (
        <Button look="outline" testId="summon-invite" onClick={onInvite}>
          {t('teammate.w3.summon.invite')}
        </Button>
      )}
    </>
  );
}

/**
 * A line may lack missed and drive; the defaults stand in, so that names always gets a list.
 */
function lineWords(t: Translate, { kind, names: who, missed = [], drive = '' }: SendLine): string {
  if (kind === 'locked') return t('teammate.w3.sources.error.locked');
  // Two sentences in one: sent to Ada but not to Ben, it is the "sent" line with Ada, a blank, and
  // the "missed" line with Ben.
  if (kind === 'most') {
    const lost = t('teammate.all.progress.missed', { names: names(t, missed) });
    return `${t('teammate.w3.summon.line.sent', { names: names(t, who) })} ${lost}`;
  }
  // The kind is part of the key, so a new kind of line needs words under that very name, or a case
  // of its own above.
  return t(`teammate.w3.summon.line.${kind}`, { names: names(t, who), missed: names(t, missed), drive });
}
