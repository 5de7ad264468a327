// The tables of a workspace for those who ask about them: a model in a chat, and the writer of a page. Their code is loaded with
// the first question.
import type { DatasetBrief } from '../page-writing/writer/dataset-facts.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { LocalDatasets } from './local-datasets.ts';

export interface WorkspaceData {
  hasDatasets(): Promise<boolean>;
  /** JSON for a model: the datasets, with columns and samples. */
  listTool(input: Record<string, unknown>): Promise<string>;
  /** JSON for a model: the rows that answer its question, or an error that says how to ask. */
  queryTool(input: Record<string, unknown>): Promise<string>;
  /** What is known of the datasets without reading them whole. */
  briefs(): Promise<DatasetBrief[]>;
}

export interface DataServiceOptions {
  store: LocalStore;
  /** The answers of forms. */
  datasets: Pick<LocalDatasets, 'entries' | 'forPage' | 'pageText'>;
  log(line: string): void;
  /** Of this computer: how dates are read that could be read two ways. */
  locale?: string;
}

export function dataService(options: DataServiceOptions): WorkspaceData {
  let loading: Promise<WorkspaceData> | undefined;
  const loaded = () => {
    loading ??= openCatalog(options);
    return loading;
  };
  return {
    hasDatasets: async () => (await loaded()).hasDatasets(),
    listTool: async (input) => (await loaded()).listTool(input),
    queryTool: async (input) => (await loaded()).queryTool(input),
    briefs: async () => (await loaded()).briefs(),
  };
}

async function openCatalog({ store, datasets, locale, log }: DataServiceOptions): Promise<WorkspaceData> {
  const [{ LocalDataCatalog }, { FileDatasets }, { TakenTables }, { createDataEngine }] = await Promise.all([
    import('./catalog/data-catalog.ts'),
    import('./catalog/file-datasets.ts'),
    import('./catalog/taken-tables.ts'),
    import('./engine/data-engine.ts'),
  ]);
  const engine = createDataEngine(locale === undefined ? {} : { locale });
  const [files, tables] = [new FileDatasets(store), new TakenTables(store, engine)];
  return new LocalDataCatalog({ files, tables, forms: datasets, engine, log });
}
