// The door of the exports in the local API. What makes the files is loaded with the first request for one.
import { EXPORT_ROUTE } from '#shared/exports/export-route.ts';
import type { ServiceRoute } from '../local-api/local-api.ts';
import type { ExportRoutesOptions } from './export-routes.ts';

export function exportService(options: ExportRoutesOptions): ServiceRoute {
  return async (call) => {
    if (call.method !== 'POST' || call.path !== EXPORT_ROUTE) return null;
    const { answerExport } = await import('./export-routes.ts');
    return answerExport(options, call);
  };
}
