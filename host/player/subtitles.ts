import { HostError } from '../../src/host/host';
import type { MediaAddress } from './media-source';
import type { Menu, MenuChoice, Panel } from './menus';
import type { Cue } from './subtitle-text';

/** A subtitle that can be shown. */
export interface SubtitleFile {
  readonly name: string;
  readonly note?: string;
  /** Null where there is none any more. */
  address(): Promise<MediaAddress | null>;
  /** Gives it to other viewers of the film, and says in a sentence how that went. */
  share?(): Promise<string>;
}

/** A folder or a shelf of subtitles, through which the user looks. */
export interface SubtitlePlace {
  readonly name: string;
  list(): Promise<readonly (SubtitleFile | SubtitlePlace)[]>;
}

/** All subtitles that a film may have. */
export interface SubtitleOffer {
  /** Those that belong to this very film; the best one is shown from its beginning. */
  own(): Promise<readonly SubtitleFile[]>;
  readonly places: readonly SubtitlePlace[];
  /** Looks further when there are none of its own. */
  find?(): Promise<SubtitleFile | null>;
}

interface SubtitleTools {
  read(address: MediaAddress): Promise<Cue[]>;
  /** Null: none is shown any more. */
  draw(cues: readonly Cue[]): Promise<unknown>;
  /** "zh" or "eng"; without a wish Chinese ones come first. */
  readonly language: string;
}

/** The subtitles of one film: the one that is shown, and the menu to choose among them. */
export class Subtitles implements Menu {
  readonly name = 'subtitle';
  #shown: SubtitleFile | null = null;
  #own: Promise<readonly SubtitleFile[]> | undefined;
  /** Counts the choices: a slow file never replaces one that was chosen after it. */
  #choice = 0;

  constructor(
    private readonly offer: SubtitleOffer,
    private readonly tools: SubtitleTools,
  ) {}

  label(): string {
    return '字幕';
  }

  /** Shows the film's own subtitle by itself, unless the user is faster. */
  async begin(): Promise<void> {
    const choice = this.#choice;
    const own = await this.#findOwn();
    const best =
      own.find(({ name }) => languageOf(name) === (this.tools.language || 'zh')) ?? own[0];
    const found = best ?? (await this.offer.find?.());
    if (found && choice === this.#choice) await this.#show(found);
  }

  async open(): Promise<Panel> {
    const own = await this.#findOwn();
    const shown = this.#shown;
    const isElsewhere = shown && !own.some(({ name }) => name === shown.name);
    const files = isElsewhere ? [shown, ...own] : own;
    const off: MenuChoice = { label: '不显示字幕', isChosen: !shown, choose: () => this.#hide() };
    return {
      title: '字幕',
      choices: [
        off,
        ...files.map((file) => this.#choiceOf(file)),
        ...(shown?.share ? [shareChoice(shown.share)] : []),
        ...this.offer.places.map((place) => this.#choiceOf(place)),
      ],
    };
  }

  #findOwn(): Promise<readonly SubtitleFile[]> {
    this.#own ??= this.offer.own().catch(() => []);
    return this.#own;
  }

  #choiceOf(entry: SubtitleFile | SubtitlePlace): MenuChoice {
    const { name } = entry;
    if ('list' in entry) return { label: name, leadsOn: true, choose: () => this.#look(entry) };
    const isChosen = this.#shown?.name === name;
    return { label: name, note: entry.note, isChosen, choose: () => this.#show(entry) };
  }

  async #look(place: SubtitlePlace): Promise<Panel> {
    const choices = (await place.list()).map((entry) => this.#choiceOf(entry));
    return { title: place.name, note: choices.length ? undefined : '这里没有字幕', choices };
  }

  async #show(file: SubtitleFile): Promise<void> {
    const choice = ++this.#choice;
    const address = await file.address();
    if (!address) throw new HostError('missing', '没有找到这个字幕文件');
    const cues = await this.tools.read(address);
    if (choice !== this.#choice) return;
    this.#shown = file;
    await this.tools.draw(cues);
  }

  async #hide(): Promise<void> {
    this.#choice++;
    this.#shown = null;
    await this.tools.draw([]);
  }
}

function shareChoice(share: () => Promise<string>): MenuChoice {
  const choose = async () => ({ title: '上传字幕', note: await share(), choices: [] });
  return { label: '上传这个字幕', note: '以后在线就能找到', leadsOn: true, choose };
}

/** Names tell the language between their dots: "Film.zh.srt", "Film.简体&英文.ass". */
function languageOf(name: string): string {
  if (/[.\-_ [&](zh|zho|chi|chs|cht|cn|sc|tc)([.\-_ \]&]|$)|[简繁中]/i.test(name)) return 'zh';
  return /[.\-_ [&](en|eng|english)([.\-_ \]&]|$)|英/i.test(name) ? 'eng' : '';
}
