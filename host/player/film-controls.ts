import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { chooseDefinition, type Definition, DefinitionMenu } from './definitions';
import { type MediaAddress, pageAddress } from './media-source';
import { type Menu, OpenPanels, type Panel, type PanelText } from './menus';
import type { Playback } from './playback';
import type { PlayerSettings, PlayerValues } from './player-settings';
import { episodeMenu, moreMenu, SpeedMenu, soundMenu } from './simple-menus';
import { fixedSkips, SkipMenu } from './skips';
import type { Cue } from './subtitle-text';
import { Subtitles } from './subtitles';

/** A film that plays, as its controls see it. */
interface Film {
  readonly playback: Playback;
  /** Tells the view in the page something about this film. */
  tell(method: string, args: object): Promise<unknown>;
  /** Plays something else in its place. */
  start(playback: Playback): void;
  readSubtitle(address: MediaAddress): Promise<Cue[]>;
}

/** Which buttons stay on the screen; the others are found behind "更多". */
const kept: Readonly<Record<string, keyof PlayerValues>> = {
  speed: 'isShowSpeedBtn',
  definition: 'isShowDefinitionBtn',
  subtitle: 'isShowSubtitleBtn',
  sound: 'isShowAudioBtn',
  episodes: 'isShowPlayListBtn',
};

/** What the user can choose while a film plays, and what the settings choose for him. */
export class FilmControls {
  readonly #panels = new OpenPanels();
  readonly #menus = new Map<string, Menu>();
  #time = { position: 0, duration: 0 };
  /** What is read now; null: nothing can be. */
  #playing: Definition | null = null;
  /** The user has agreed. */
  #mayBegin = false;

  constructor(
    private readonly film: Film,
    private readonly settings: PlayerSettings,
    /** The network costs money. */
    private readonly isMetered: () => boolean,
  ) {
    const speed = new SpeedMenu(settings.get('getDefPlaySpeed'), (speed) =>
      film.tell('speed', { speed }),
    );
    this.#menus.set('speed', speed);
  }

  /** Where the film is read, in the quality that the settings ask for; null: nowhere. */
  async address(): Promise<MediaAddress | null> {
    const { playback } = this.film;
    const file = await playback.address;
    if (!file) return null;
    this.#playing = { size: 100, address: file };
    // What lies on the phone plays from there, however good it is.
    if (file.url.startsWith('/')) return file;
    const isFileFirst = this.settings.get('isDefinitionOriginFirst') && !this.isMetered();
    const wished = isFileFirst ? 100 : this.settings.get('definition');
    const definitions = playback.definitions?.().catch(() => []) ?? Promise.resolve([]);
    if (wished === 100) {
      void definitions.then((found) => this.#offerDefinitions(found));
      return file;
    }
    const found = await definitions;
    this.#playing = chooseDefinition(found, wished) ?? this.#playing;
    this.#offerDefinitions(found);
    return this.#playing.address;
  }

  /** Where it was read last. */
  get lastAddress(): MediaAddress | null {
    return this.#playing?.address ?? null;
  }

  /** The same quality at an address of now. */
  async renew(): Promise<MediaAddress | null> {
    const { playback } = this.film;
    const { size = 100 } = this.#playing ?? {};
    const isFile = size === 100 || !playback.definitions;
    const found = isFile ? [] : await playback.definitions!().catch(() => []);
    const address = found.find((one) => one.size === size)?.address ?? (await playback.renew());
    this.#playing = address && { size, address };
    return address;
  }

  /** Asks before a film uses up the user's data. */
  async mayBegin({ url }: MediaAddress): Promise<boolean> {
    const isFree = url.startsWith('/') || !this.isMetered();
    if (this.#mayBegin || isFree || !this.settings.get('isShowNetWifiTips')) return true;
    this.#mayBegin = await new Promise((resolve) => {
      const panel: Panel = {
        title: '正在使用移动网络',
        note: '继续播放会消耗流量',
        choices: [
          { label: '继续播放', choose: () => resolve(true) },
          { label: '暂不播放', choose: () => resolve(false) },
        ],
      };
      void this.film.tell('panel', { panel: this.#panels.show(panel), isQuestion: true });
    });
    return this.#mayBegin;
  }

  /** The film has begun, and its length is known. */
  async begin(duration: number, info: Promise<ZelMediaDetailInfo | Error>): Promise<void> {
    const { playback, tell } = this.film;
    this.#time = { position: 0, duration };
    this.#offerSkips();
    this.#offerSubtitles();
    await this.#showButtons();
    await tell('speed', { speed: this.settings.get('getDefPlaySpeed') });
    const episodes = await (playback.episodes?.().catch(() => []) ?? []);
    if (episodes.length > 1) this.#add(episodeMenu(episodes, this.film.start));
    const found = await info;
    const sound = found instanceof Error ? null : soundMenu(found.audios ?? []);
    if (sound) this.#add(sound);
  }

  async open(name: string, time: { position: number; duration: number }): Promise<PanelText> {
    this.#time = time;
    const menu = name === 'more' ? moreMenu(this.#hidden()) : this.#menus.get(name);
    return this.#panels.show(await menu!.open());
  }

  /** Null: the menu closes. Fails where the choice cannot be had, with a sentence for the user. */
  async choose(index: number): Promise<PanelText | null> {
    const next = await this.#panels.choose(index);
    await this.#showButtons();
    return next;
  }

  back(): PanelText | null {
    return this.#panels.back();
  }

  #offerDefinitions(found: readonly Definition[]): void {
    if (found.length < 2) return;
    const { size } = found.find((one) => one.size === this.#playing?.size) ?? found[0]!;
    const change = (definition: Definition) => {
      this.#playing = definition;
      this.settings.set('definition', definition.size);
      return this.film.tell('change', { address: pageAddress(definition.address) });
    };
    this.#add(new DefinitionMenu(found, size, change));
  }

  #offerSubtitles(): void {
    const { playback, tell, readSubtitle: read } = this.film;
    if (!playback.subtitles) return;
    const draw = (cues: readonly Cue[]) => tell('subtitle', { cues });
    const language = this.settings.get('getDefaultSubtitleFirst');
    const subtitles = new Subtitles(playback.subtitles, { read, draw, language });
    this.#menus.set('subtitle', subtitles);
    subtitles.begin().catch(() => {
      // Nobody has asked for this one: the film goes on without.
    });
  }

  #offerSkips(): void {
    const { playback, tell } = this.film;
    const { duration } = this.#time;
    const read = () => this.settings.get('getGlobalSkipRecord');
    const isSmart = this.settings.get('isSmartSkipHeadEndOn');
    const mayAsk = isSmart || !playback.skipsNeedConsent;
    const known = mayAsk ? playback.skips?.(duration).catch(() => []) : undefined;
    const apply = async () => {
      const found = ((await known) ?? []).map((skip) => ({ ...skip, isOffered: !isSmart }));
      const isMissing = ({ name }: { name: string }) => !found.some((skip) => skip.name === name);
      const skips = [...found, ...fixedSkips(read(), duration).filter(isMissing)];
      await tell('skips', { skips });
    };
    const save = (record: ReturnType<typeof read>) => {
      this.settings.set('getGlobalSkipRecord', record);
      return apply();
    };
    this.#menus.set('skip', new SkipMenu({ read, save, time: () => this.#time }));
    void apply();
  }

  #add(menu: Menu): void {
    this.#menus.set(menu.name, menu);
    void this.#showButtons();
  }

  #hidden(): Menu[] {
    return [...this.#menus.values()].filter(({ name }) => !this.#isKept(name));
  }

  #isKept(name: string): boolean {
    const setting = kept[name];
    return setting !== undefined && this.settings.get(setting) === true;
  }

  /** In their usual order, however late some of them are known. */
  async #showButtons(): Promise<void> {
    const shown = Object.keys(kept).flatMap((name) => {
      const menu = this.#isKept(name) ? this.#menus.get(name) : undefined;
      return menu ? [{ name, label: menu.label() }] : [];
    });
    const more = this.#hidden().length > 0 ? [{ name: 'more', label: '更多' }] : [];
    await this.film.tell('buttons', { buttons: [...shown, ...more] });
  }
}
