// What has become here of a file that went out, and what can be done with it.
import type { SentFile } from '#shared/teammate/records/own-sends.ts';
import { toBcp47 } from '../../../../core/words/locales.ts';

/** "openSent" opens the bytes as they were sent, "openNow" the file as it is now. */
export type SentAction = 'openSent' | 'openNow' | 'versions';

export interface SentView {
  statusKey: string;
  statusVars: { name?: string; folder?: string };
  tone: 'exact' | 'changed' | 'gone';
  actions: SentAction[];
}

type SentRecord = Pick<SentFile, 'status' | 'name' | 'nowName' | 'nowFolder' | 'kept' | 'isOther'>;

export function sentRowView({ status, name, nowName, nowFolder, kept, isOther }: SentRecord): SentView {
  const whatWent = isOther && !kept ? 'openNow' : 'openSent';
  switch (status) {
    case 'same':
      return view('exact', 'exact', [whatWent, 'versions']);
    case 'moved':
      return {
        ...view(nowFolder ? 'movedIn' : 'moved', 'exact', [whatWent, 'versions']),
        statusVars: { name: nowName ?? name, folder: nowFolder ?? '' },
      };
    case 'changed':
      return view('changed', 'changed', [...(kept ? (['openSent'] as const) : []), 'openNow', 'versions']);
    default:
      return kept ? view('goneKept', 'gone', ['openSent', 'versions']) : view('gone', 'gone', []);
  }
}

/** "3 Feb, 14:05"; empty for a time that can't be read. */
export function versionMoment(iso: string, locale: string): string {
  const at = new Date(iso);
  if (Number.isNaN(at.getTime())) return '';
  try {
    const style = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;
    return new Intl.DateTimeFormat(toBcp47(locale), style).format(at);
  } catch {
    return at.toISOString().slice(0, 16).replace('T', ' ');
  }
}

function view(key: string, tone: SentView['tone'], actions: SentAction[]): SentView {
  return { statusKey: `teammate.sent.${key}`, statusVars: {}, tone, actions };
}
