// How far this computer is with reading the files that can be asked for.
import { type ReactNode, useEffect, useState } from 'react';
import type { ReadingPass } from '#shared/teammate/records/host-event.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { perceptionLines } from '../view-model/reading-lines.ts';

export function Reading({ host }: { host: TeammateHost }): ReactNode {
  const { t, locale } = useTranslation();
  // A line whose `progress` is null has words but no bar; 0 still draws an empty one.
  return perceptionLines(useReading(host), locale).map(({ key, params, progress }) => (
    <div key={key} className="tn-reading" data-testid="teammate-reading">
      <span>{t(key, params)}</span>
      {progress !== null && <progress value={progress} aria-label={t(key, params)} />}
    </div>
  ));
}

/**
 * Listens for status events and also asks once for the present state, since an event may be long
 * in coming.
 */
function useReading(host: TeammateHost): readonly ReadingPass[] {
  const [reading, setReading] = useState<readonly ReadingPass[]>([]);
  useEffect(() => {
    let isShown = true;
    const stop = host.subscribe((event) => {
      // A status replaces the whole list, and one without `reading` empties it.
      if (event.type === 'status') setReading(event.status.reading ?? []);
    });
    // Optional on the host. A failed request is ignored and leaves the list to the events.
    host.agentStatus?.().then(
      (status) => isShown && setReading(status.reading ?? []),
      () => {},
    );
    return () => {
      // An answer that arrives after unmounting or a change of host is dropped.
      isShown = false;
      stop();
    };
  }, [host]);
  return reading;
}
