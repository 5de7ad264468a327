// Looks for files on a device in the same network, and gets them.
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { NearbyFile, NearbyPeer } from '#shared/teammate/records/nearby.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Segments } from '../../../../core/kit/controls/segments.tsx';
import { DrawnCheck } from '../../../../core/kit/marks/drawn-check.tsx';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { sizeWords } from '../../../summon/results/size-words.ts';
import { Sheet } from '../../sheets/sheet.tsx';
import { SettingRow } from '../../you/setting-row.tsx';
import type { NearbyService } from './nearby-service.ts';
import { type GetState, useNearby } from './use-nearby.ts';
import './nearby.css';

export interface NearbySheetProps {
  t: Translate;
  locale: string;
  service: NearbyService;
  onClose(): void;
}

/**
 * Milliseconds, handed to useAnswer for asking the state again, so that devices which come or go
 * are noticed while the sheet is open.
 */
const LOOK_MS = 3000;

/**
 * Picks the device and leaves searching and getting to OnPeer. The choice between devices appears
 * only from two on; with none, a line says that nobody is there.
 */
export function NearbySheet({ t, locale, service, onClose }: NearbySheetProps): ReactNode {
  const { answer } = useAnswer('nearby', 'peers', service.state, '', { againMs: () => LOOK_MS });
  const [chosen, setChosen] = useState<string | null>(null);
  const peers = answer?.peers ?? [];
  // The choice is kept as an id and looked up in each new list. With a and b there and b chosen, b
  // is used; if b drops out, a takes its place, and b is back as soon as it is listed again. An
  // empty list gives null.
  const peer = peers.find(({ id }) => id === chosen) ?? peers[0] ?? null;
  return (
    <Sheet title={t('teammate.labs.nearby')} onClose={onClose} testId="nearby">
      {peers.length > 1 && (
        <Segments
          name={t('teammate.nearby.device')}
          options={peers.map(({ id, name }) => ({ id, label: name }))}
          chosen={peer!.id}
          onChoose={setChosen}
        />
      )}
      {peer ? <OnPeer {...{ t, locale, service, peer }} /> : <p role="status">{t('teammate.nearby.nobody')}</p>}
    </Sheet>
  );
}

type OnPeerProps = Omit<NearbySheetProps, 'onClose'> & { peer: NearbyPeer };

/**
 * The form feeds search.run, and what useNearby hands back is drawn as Got rows: one for each
 * file, and one more when the answer carries an ask. The line for nothing found needs both to be
 * missing. There is no key for the device, so switching between devices keeps the typed text,
 * while useNearby hides an answer that came from another one.
 */
function OnPeer({ t, locale, service, peer }: OnPeerProps): ReactNode {
  const [text, setText] = useState('');
  const field = useRef<HTMLInputElement>(null);
  // Runs once on mounting, so the field has the focus when the sheet opens but doesn't take it
  // back when another device is chosen.
  useEffect(() => field.current?.focus(), []);
  const { search, found, get, stateOf } = useNearby(service, peer, t('teammate.nearby.failed'));
  // Without preventDefault the browser would submit the form itself and load the page anew. Blank
  // text ends here without a search; other text goes on untrimmed, because the search trims it.
  const submit = (event: FormEvent): void => {
    event.preventDefault();
    if (text.trim()) void search.run(text);
  };
  const about = { t, peer, service };
  return (
    <>
      <form className="tnb-search" onSubmit={submit}>
        <input
          className="ds-field"
          type="search"
          dir="auto"
          ref={field}
          aria-label={t('teammate.nearby.search', { name: peer.name })}
          placeholder={t('teammate.nearby.search', { name: peer.name })}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <Button type="submit" look="primary" busy={search.isBusy}>
          {t('teammate.nearby.find')}
        </Button>
      </form>
      <p role="alert" className="ds-problem">
        {search.failure}
      </p>
      <div className="tt-rows">
        {found?.files.map((file) => (
          <Got
            key={file.ref}
            {...about}
            title={file.name}
            line={metaOf(file, locale)}
            go={t('teammate.nearby.get')}
            state={stateOf(file.ref)}
            onGet={() => void get(file.ref)}
          />
        ))}
        {found?.ask && (
          <Got
            {...about}
            title={t('teammate.nearby.askLine', { name: peer.name })}
            go={t('teammate.nearby.ask', { name: peer.name })}
            state={stateOf(found.ask)}
            onGet={() => void get(found.ask!)}
          />
        )}
      </div>
      {found?.files.length === 0 && !found.ask && <p role="status">{t('teammate.nearby.nothing')}</p>}
    </>
  );
}

interface GotProps extends Omit<OnPeerProps, 'locale'> {
  title: string;
  line?: string;
  /** The button's words. */
  go: string;
  /**
   * Undefined until this file or ask was first requested from this device.
   */
  state: GetState | undefined;
  onGet(): void;
}

/** A file, or an ask for one, with how far it has come. */
function Got({ t, peer, service, title, line, go, state, onGet }: GotProps): ReactNode {
  // The button is there before the first try and again after a failure or a refusal. It is gone
  // while a request is under way, so the same one can't be started twice from here, and it stays
  // away once the file is saved.
  const canGet = !state || state.stage === 'failed' || state.stage === 'declined';
  return (
    <SettingRow
      title={<bdi>{state?.stage === 'done' ? state.got.name : title}</bdi>}
      sub={
        <>
          {line && <bdi>{line}</bdi>}
          <span className="tnb-state" role="status">
            {state && stateWords(t, state, peer.name)}
            {state?.stage === 'done' && (
              <Button onClick={() => void service.show(state.got.savedId).catch(() => {})}>
                {t('teammate.nearby.show')}
              </Button>
            )}
          </span>
        </>
      }
      control={canGet && <Button onClick={onGet}>{go}</Button>}
    />
  );
}

/**
 * Needs only the stage: the name of a saved file is put into the title by Got. The words for
 * 'done' end in a dot and a space because the Show button follows them in the same line.
 */
function stateWords(t: Translate, { stage }: GetState, name: string): ReactNode {
  switch (stage) {
    case 'going':
      return t('teammate.nearby.direct');
    case 'waiting':
      return t('teammate.nearby.waiting', { name });
    case 'declined':
      return t('teammate.nearby.declined', { name });
    case 'failed':
      return t('teammate.nearby.failed');
    case 'done':
      return (
        <>
          <DrawnCheck size={15} /> {t('teammate.nearby.saved')} ·{' '}
        </>
      );
  }
}

/**
 * A folder 'Contracts' with size 412000 gives the folder, a dot and the size in words. With size 0
 * the comparison yields false and is filtered out, which leaves 'Contracts'. With neither, the
 * result is empty and Got draws no line.
 */
function metaOf({ folder, size }: NearbyFile, locale: string): string {
  return [folder, size > 0 && sizeWords(size, locale)].filter(Boolean).join(' · ');
}
