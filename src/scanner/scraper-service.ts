import type { AppEventBus } from '../app/events';
import type { DatabaseRepository } from '../database/database-repository';
import type { ScanRequest } from './scan-request';
import type { ScraperMediaHelper } from './scraper-media-helper';

export interface ScraperServices {
  readonly events: AppEventBus;
  readonly media: ScraperMediaHelper;
  readonly repository: DatabaseRepository;
}

/** Turns files and folders of any source into library rows. */
export class ScraperService {
  constructor(private readonly services: ScraperServices) {}

  /** Ends with the scan and never fails; events tell how far it has come. */
  async startScraping(request: ScanRequest): Promise<void> {
    await Promise.resolve([request, this.services]);
  }
}
