// Takes the figures along as a file.
import { useState } from 'react';
import { saveDownload } from '../../../core/host/save-download.ts';
import { errText } from '../../../core/service/network-error.ts';
import { adminFetch } from '../../requests/admin-fetch.ts';

export type ExportFormat = 'csv' | 'json';

export interface Export {
  /** Why there is no file. */
  error: string | null;
  /** The format that is on its way. */
  busy: ExportFormat | null;
  doExport(format: ExportFormat): Promise<void>;
}

export function useExport(hours: number): Export {
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState<ExportFormat | null>(null);
  // Never rejects: what goes wrong ends up in `error`, so a button can call it without waiting for
  // it.
  const doExport = async (format: ExportFormat): Promise<void> => {
    setBusy(format);
    try {
      const address = `/api/v1/sys-admin/analytics/gen-metrics/export?hours=${hours}&format=${format}`;
      const answer = await adminFetch(address);
      // A refusal is an answer too, not a failed fetch. Throwing sends it to the same `catch`, as
      // "export → 403" for instance.
      if (!answer.ok) throw new Error(`export → ${answer.status}`);
      saveDownload(await answer.blob(), `gen-metrics-${hours}h.${format}`);
      // Cleared only once the file is handed over, so an earlier error stays readable during the
      // next attempt.
      setError(null);
    } catch (failure) {
      setError(errText(failure, String(failure)));
    } finally {
      // Frees the button after success and failure alike.
      setBusy(null);
    }
  };
  return { error, busy, doExport };
}
