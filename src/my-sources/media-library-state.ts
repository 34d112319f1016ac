/*
 * Keeps the list of connected sources and a set of those found unusable. A load asks each kind of
 * source for its connections, publishes the list and then starts the checks. Those mark sources
 * one at a time, and at the end drives without a stored login are taken off the list. Events about
 * changed connections start a new load until the scope ends.
 */
import { makeObservable, observable, observableRef } from 'mobx';
import {
  AccountStatusUpdatedEvent,
  type AppEventBus,
  EmbyConnectionUpdatedEvent,
  FlybullConnectionUpdatedEvent,
  JellyfinConnectionUpdatedEvent,
} from '../app/events';
import { inBackground } from '../base/in-background';
import { Latest, type Step } from '../base/latest';
import type { Scope } from '../base/scope';
import type { DatabaseRepository } from '../database/database-repository';
import type { MediaSourceAvailabilityService } from '../sources/accounts/media-source-availability-service';
import type { ConnectedSource } from '../sources/accounts/source-kind';
import { sourceKinds } from '../sources/accounts/source-kinds';

interface MediaLibraryServices {
  readonly repository: DatabaseRepository;
  readonly availability: MediaSourceAvailabilityService;
  readonly events: AppEventBus;
}

/**
 * An event that changes what a kind finds as connected belongs in this list, or the screen keeps
 * showing the old sources.
 */
const CHANGES: readonly (new () => object)[] = [
  AccountStatusUpdatedEvent,
  EmbyConnectionUpdatedEvent,
  JellyfinConnectionUpdatedEvent,
  FlybullConnectionUpdatedEvent,
];

/** What the user has connected, and whether it can be reached. */
export class MediaLibraryState {
  /** Null until it was read for the first time. */
  sources: readonly ConnectedSource[] | null = null;
  /**
   * Holds keys and not source objects, since a reload may bring new objects for the same
   * connections.
   */
  readonly #unusable = observable.set<string>();
  readonly #loading: Latest;
  /**
   * Apart from #loading, because checks also run without a load, when the app comes back into
   * view.
   */
  readonly #checking: Latest;

  constructor(
    private readonly services: MediaLibraryServices,
    scope: Scope,
  ) {
    makeObservable(this, { sources: observableRef });
    this.#loading = new Latest(scope);
    this.#checking = new Latest(scope);
    for (const event of CHANGES) {
      scope.add(services.events.on(event, () => inBackground(this.load())));
    }
    inBackground(this.load());
  }

  isUnusable(source: ConnectedSource): boolean {
    return this.#unusable.has(keyOf(source));
  }

  /** The list shows as soon as it was read; what the checks find out follows one by one. */
  readonly load = (): Promise<boolean> =>
    this.#loading.run(async (step) => {
      const { repository } = this.services;
      // Promise.all keeps the order of sourceKinds whichever answers first. If one kind fails, the
      // whole load does, and the former list stays.
      const lists = await step(Promise.all(sourceKinds.map((kind) => kind.connected(repository))));
      this.sources = lists.flat();
      inBackground(this.checkAll());
    });

  async checkAll(): Promise<void> {
    const sources = this.sources ?? [];
    // Marks from the last round go first, so a source that has recovered loses its badge before
    // its new answer is there.
    this.#unusable.clear();
    await this.#checking.run(async (step) => {
      const check = async (source: ConnectedSource) => {
        const isUsable = await step(source.check?.(this.services.availability) ?? null);
        // Only a plain false marks a source. Null, as for a source without a check, says nothing
        // about it.
        if (isUsable === false) this.#unusable.add(keyOf(source));
      };
      await Promise.all(sources.map(check));
      // Has to wait for all the checks, as it goes by the marks they leave.
      await this.#dropEndedLogins(step);
    });
  }

  /** A drive whose login has turned out to be too old is no longer one of the user's sources. */
  async #dropEndedLogins(step: Step): Promise<void> {
    // The filter makes a list of its own, so replacing sources inside the loop does not disturb
    // the walk.
    for (const { kind } of (this.sources ?? []).filter((source) => this.isUnusable(source))) {
      if (kind.family !== 'drive') continue;
      const logins = await step(kind.connected(this.services.repository));
      // The stored logins are read again, and only if none is left does the drive go. Otherwise it
      // stays with its badge, as do servers that are merely offline.
      if (logins.length === 0) this.sources = this.sources!.filter((each) => each.kind !== kind);
    }
  }
}

/**
 * The type is part of the key because two kinds may use the same id: type "aliyun" with id "42"
 * gives "aliyun_42".
 */
function keyOf({ kind, id }: ConnectedSource): string {
  return `${kind.type}_${id}`;
}
