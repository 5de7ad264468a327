// What the answers are of: a page, a folder or a workspace. The address says it, and which tab is shown, so that a reload
// comes back to both.
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';

export interface ResponsesScope {
  type: 'page' | 'folder' | 'workspace';
  id: string;
}

const SCOPE = 'scope';
const TAB = 'responsesTab';
const PLACES = { page: 'pages', folder: 'folders', workspace: 'workspaces' };

/** Below the API's address. All routes of the scope lie below it: see `askAnswers`. */
export function responsesBase({ type, id }: ResponsesScope): string {
  return `/${PLACES[type]}/${encodeURIComponent(id)}/responses`;
}

/** Null for a text that names none. */
export function scopeIn(text: string | null | undefined): ResponsesScope | null {
  const [, type, id] = /^([a-z]+):(.+)$/s.exec(text ?? '') ?? [];
  return type && id && Object.hasOwn(PLACES, type) ? { type: type as ResponsesScope['type'], id } : null;
}

export function addressedScope(): ResponsesScope | null {
  return scopeIn(addressQuery().get(SCOPE));
}

export function addressedTab(): string | null {
  return addressQuery().get(TAB);
}

export function writeRespScopeToUrl(scope: ResponsesScope | null): void {
  write(SCOPE, scope && `${scope.type}:${scope.id}`);
}

export function writeRespTabToUrl(tab: string): void {
  write(TAB, tab);
}

function write(name: string, value: string | null): void {
  editQuery((params) => {
    if (params.get(name) === value) return false;
    if (value === null) params.delete(name);
    else params.set(name, value);
    return true;
  });
}
