// All tables of a workspace that can be asked about.
import type { DatasetBrief } from '../../page-writing/writer/dataset-facts.ts';
import type { DataServiceOptions, WorkspaceData } from '../data-service.ts';

export class LocalDataCatalog implements WorkspaceData {
  readonly #options: DataServiceOptions;

  constructor(options: DataServiceOptions) {
    this.#options = options;
  }

  async hasDatasets(): Promise<boolean> {
    return (await this.#options.datasets.entries()).length > 0;
  }

  async listTool(_input: Record<string, unknown>): Promise<string> {
    const datasets = await this.#options.datasets.entries();
    return JSON.stringify({ datasets: datasets.map(({ id, fields }) => ({ id, columns: fields })) });
  }

  async queryTool(_input: Record<string, unknown>): Promise<string> {
    return JSON.stringify({ error: 'Tables can’t be asked about yet.' });
  }

  async briefs(): Promise<DatasetBrief[]> {
    return [];
  }
}
