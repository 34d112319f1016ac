/*
 * Lets the user choose how the home carousel picks its posters and arrange or switch off the
 * sections of the home tab. Each of the two settings is a ShownPreference, which shows a choice at
 * once and restores the old value if storing fails. Only after a successful store is the matching
 * event fired, so listeners that read the preference then find the new value.
 */
import { observer } from 'mobx-react-lite';
import {
  AppEventBus,
  CarouselDisplayLogicUpdatedEvent,
  HomeSectionConfigUpdatedEvent,
} from '../app/events';
import { defaultHomeSections, type HomeSectionConfig } from '../app/home-section-config';
import { locator } from '../app/locator';
import { definePage } from '../app/page';
import { carouselMode, carouselModes, homeSections } from '../app/preferences';
import { PreferenceSettingRoute } from '../routes/routes';
import { moved, OrderList } from '../ui/lists/order-list';
import { SettingItemWithText } from '../ui/settings/setting-items';
import { SettingGroup, SettingPage } from '../ui/settings/setting-page';
import { ShownPreference } from './shown-preference';

/** What the home tab shows; it hears of each change. */
export class PreferenceSettingState {
  readonly carousel: ShownPreference<(typeof carouselModes)[number]>;
  readonly sections: ShownPreference<readonly HomeSectionConfig[]>;

  constructor(events: Pick<AppEventBus, 'fire'>) {
    // The event is created once, with the state, and the same object is fired after each stored
    // change.
    const tell = (event: object) => () => events.fire(event);
    this.carousel = new ShownPreference(
      carouselMode,
      carouselModes[0],
      tell(new CarouselDisplayLogicUpdatedEvent()),
    );
    this.sections = new ShownPreference(
      homeSections,
      defaultHomeSections,
      tell(new HomeSectionConfigUpdatedEvent()),
    );
  }

  readonly move = (from: number, to: number): void => {
    const sections = moved(this.sections.value, from, to);
    // The order fields are numbered anew from the positions: when the first section moves to index
    // 2, the two it passes get 0 and 1 and it gets 2.
    void this.sections.choose(sections.map((section, order) => ({ ...section, order })));
  };

  readonly toggle = (index: number): void => {
    const sections = this.sections.value;
    const section = sections[index]!;
    // The list and the section are copied, not changed in place, because ShownPreference keeps the
    // previous list to return to if storing fails. The order field stays as it was.
    void this.sections.choose(sections.with(index, { ...section, enabled: !section.enabled }));
  };
}

const PreferenceSettingView = observer(({ state }: { state: PreferenceSettingState }) => (
  <SettingPage title="偏好设置">
    <SettingGroup title="首页轮播海报">
      <SettingItemWithText
        title="显示逻辑"
        value={state.carousel.value}
        options={carouselModes}
        onSelected={(mode) => void state.carousel.choose(mode as (typeof carouselModes)[number])}
      />
    </SettingGroup>
    <SettingGroup title="首页板块编辑">
      <OrderList
        items={state.sections.value.map(({ key, title, enabled }) => ({
          key,
          name: title,
          isOn: enabled,
        }))}
        onMove={state.move}
        onToggle={state.toggle}
      />
    </SettingGroup>
  </SettingPage>
));

export const PreferenceSettingPage = definePage(PreferenceSettingRoute, {
  createState: () => new PreferenceSettingState(locator.get(AppEventBus)),
  view: PreferenceSettingView,
});
