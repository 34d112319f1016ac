/*
 * Shows titles as a grid of cards, either plain ones or ones that can be chosen for a collection.
 * MediaGrid settles which card function applies and hands it to CardGrid with the layout props.
 */
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { CardGrid } from '../../ui/cards/card-grid';
import { buildMediaItemWidget } from '../cards/media-cards';
import type { CollectionPicker } from '../collections/collection-picker';

interface MediaGridProps {
  media: readonly ScraperMediaEntity[];
  picker: CollectionPicker | null;
  isUnderBar: boolean;
  arrangement: number;
}

/** The library's posters; with a picker a tap chooses. */
export function MediaGrid({ media, picker, ...place }: MediaGridProps) {
  // The memo hands CardGrid the same function until the picker changes; plainCard stands outside
  // the component for the same reason.
  const card = useMemo(() => (picker ? pickedCard(picker) : plainCard), [picker]);
  return <CardGrid items={media} card={card} {...place} />;
}

const Card = ({ media }: { media: ScraperMediaEntity }) => buildMediaItemWidget(media);
const plainCard = (media: ScraperMediaEntity) => <Card key={media.path} media={media} />;

const pickedCard = (picker: CollectionPicker) => (media: ScraperMediaEntity) => (
  <PickedCard key={media.path} media={media} picker={picker} />
);
/**
 * Each card reads its own selection as an observer, so MediaGrid itself need not render again
 * after a tap.
 */
const PickedCard = observer(
  ({ media, picker }: { media: ScraperMediaEntity; picker: CollectionPicker }) =>
    buildMediaItemWidget(media, {
      isAddMode: true,
      isSelected: picker.isSelected(media),
      onToggleSelection: () => picker.toggle(media),
    }),
);
