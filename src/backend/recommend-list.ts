import type { RecommendEntity, RecommendItem } from './recommendations';
import type { VelmoraApiService } from './velmora-api-service';

/** The backend's recommendations, for the pages that have a place for them. */
export class RecommendList {
  places: readonly RecommendEntity[] = [];

  constructor(private readonly api: Pick<VelmoraApiService, 'getRecommendList'>) {}

  /** Keeps the old list when no new one comes. */
  async load(): Promise<void> {
    const { data: answer } = await this.api.getRecommendList({ deviceType: 'phone' });
    if (answer.code === 200 && answer.data) this.places = answer.data;
  }

  itemsOf(position: 'phoneFileLibrary' | 'phoneMine' | 'phoneWelfareCenter'): RecommendItem[] {
    return this.places.findLast((place) => place.position === position)?.items ?? [];
  }
}
