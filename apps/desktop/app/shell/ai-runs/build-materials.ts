// With which files each build was asked for, kept in the tab: the service's marker doesn't name them to whoever takes it up again.
import { keepText, keptText } from '../../core/form/unsent-text.ts';

const KEY_PREFIX = 'lx_build_materials:';

export function keepBuildMaterials(folderPath: string, ids: readonly string[] = []): void {
  keepText(KEY_PREFIX + folderPath, ids.join(' '));
}

export function buildMaterials(folderPath: string): string[] | undefined {
  return keptText(KEY_PREFIX + folderPath).match(/\S+/g) ?? undefined;
}
