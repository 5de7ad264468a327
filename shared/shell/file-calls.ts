// The bridge object's calls about files, put to the HTTP API that the service and the local workspace both answer.

import type { FileRoutes } from '../service/files.ts';
import { addressOfRoute, type NamesIn } from '../service/routes.ts';
import type { DesktopBridge, FileAnswer } from './desktop-bridge.ts';

/** Puts one question below `/api/v1`. `data` is the JSON of the answer, also of a refusal; null without any. */
export type AskApi = (method: string, path: string, body?: unknown) => Promise<ApiAnswer>;

export interface ApiAnswer {
  ok: boolean;
  status: number;
  data: unknown;
}

export type FileCalls = Pick<
  DesktopBridge,
  | 'readFile'
  | 'writeFile'
  | 'createFolder'
  | 'importFolder'
  | 'moveItem'
  | 'deleteItem'
  | 'copyOrMoveFile'
  | 'detectMediaFolder'
>;

/** A refused call answers `success` false with the API's words and status; what `ask` throws passes through. */
export function fileCalls(ask: AskApi): FileCalls {
  const call = async <T extends FileAnswer, Route extends keyof FileRoutes>(
    route: Route,
    parameters: Readonly<Record<NamesIn<Route>, string>>,
    body?: FileRoutes[Route] extends { body: infer Body } ? Body : undefined,
  ): Promise<T> => {
    const { method, path } = addressOfRoute(route, parameters);
    const { ok, status, data } = await ask(method, path, body);
    const fields = typeof data === 'object' ? (data as Record<string, unknown> | null) : null;
    if (ok) return { success: true, ...fields } as T;
    const error = [fields?.message, fields?.error].find((words) => typeof words === 'string');
    return { ...fields, success: false, error, status } as T;
  };
  return {
    readFile: (path) => call('GET /files/*', { rest: path }),
    writeFile: (path, content, revision, keepVersion, save) =>
      call(
        'POST /files/*',
        { rest: path },
        { ...(!save?.changes && { content }), revision, keepVersion, ...save },
      ),
    createFolder: (parentPath, name, options) => call('POST /folders', {}, { parentPath, name, ...options }),
    importFolder: (path) => call('POST /folders/import', {}, { path }),
    moveItem: (sourcePath, destinationFolder) =>
      call('POST /items/move', {}, { sourcePath, destinationFolder }),
    deleteItem: (path) => call('DELETE /items/*', { rest: path }),
    copyOrMoveFile: (sourcePath, destPath, mode) =>
      call('POST /files/copy-item', {}, { sourcePath, destPath, mode: mode === 'move' ? 'move' : 'copy' }),
    detectMediaFolder: async (pagePath) => ({
      success: true,
      mediaFolder: [...pagePath.split('/').slice(0, -1), 'media'].join('/'),
    }),
  };
}
