import { computed, makeObservable, observable, observableRef } from 'mobx';
import type { Episode } from '../../backend/episodes';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';

/** The episodes of a series for which the library's source has files, and the chosen one. */
export class SeriesEpisodes {
  availableEpisodes: readonly Episode[] = [];
  /** Whether anybody has looked for them yet. */
  isSearched = false;
  selectedEpisodeIndex = 0;
  /** The library row of the chosen season and version; null while there is no choice. */
  currentSeasonMedia: ScraperMediaEntity | null = null;

  constructor() {
    makeObservable(this, {
      availableEpisodes: observableRef,
      isSearched: observable,
      selectedEpisodeIndex: observable,
      currentSeasonMedia: observableRef,
      selected: computed,
    });
  }

  /** What the play button starts. */
  get selected(): Episode | null {
    return this.availableEpisodes[this.selectedEpisodeIndex] ?? this.availableEpisodes[0] ?? null;
  }

  show(availableEpisodes: readonly Episode[]): void {
    this.availableEpisodes = availableEpisodes;
    this.isSearched = true;
  }

  clear(): void {
    this.availableEpisodes = [];
    this.isSearched = false;
    this.selectedEpisodeIndex = 0;
    this.currentSeasonMedia = null;
  }
}
