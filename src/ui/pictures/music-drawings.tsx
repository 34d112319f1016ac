/*
 * Maps asset paths to React drawings made of bare SVG shapes, so that a lookup by path yields
 * something to put inside an svg element. The drawings assume a grid of 24 by 24: the cover's
 * ground fills it and the record's disc has radius 12 around 12, 12. Nothing here brings an svg
 * element of its own; the place that shows a drawing has to supply one with that viewBox. The id
 * "grooves" is looked up in the whole document, so no other gradient may take that name with
 * different colours.
 */
import type { ReactNode } from 'react';
import AlbumIcon from '~icons/ic/outline-album';
import AddFolderIcon from '~icons/ic/outline-create-new-folder';
import EditIcon from '~icons/ic/outline-edit';
import InfoIcon from '~icons/ic/outline-info';
import RemoveIcon from '~icons/ic/round-delete-outline';
import HeartIcon from '~icons/ic/round-favorite';
import HeartLineIcon from '~icons/ic/round-favorite-border';
import SpectrumIcon from '~icons/ic/round-graphic-eq';
import SingerIcon from '~icons/ic/round-mic';
import AddToListIcon from '~icons/ic/round-playlist-add';
import QueueIcon from '~icons/ic/round-queue-music';
import RepeatIcon from '~icons/ic/round-repeat';
import RepeatOneIcon from '~icons/ic/round-repeat-one';
import ShuffleIcon from '~icons/ic/round-shuffle';
import NextIcon from '~icons/ic/round-skip-next';
import PreviousIcon from '~icons/ic/round-skip-previous';
import MeterIcon from '~icons/ic/round-speed';

/** One line: where two half-transparent ones cross, a dark spot would show. */
const notes =
  'M10.2 15.6a1.7 1.7 0 1 1-3.4 0a1.7 1.7 0 1 1 3.4 0V9.4l6-1.3v6.2a1.7 1.7 0 1 1-3.4 0a1.7 1.7 0 1 1 3.4 0';

/** A song without a cover: pale notes on a warm ground. */
const coverless = (
  <>
    <path d="M0 0h24v24H0z" fill="#FFE2D3" />
    <path
      d={notes}
      fill="none"
      stroke="#FF7A3D"
      strokeWidth="1.1"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </>
);

/** Grooves catch the light on two sides. */
const record = (
  <>
    <defs>
      <radialGradient id="grooves">
        <stop offset=".5" stopColor="#2C2C30" />
        <stop offset="1" stopColor="#101013" />
      </radialGradient>
    </defs>
    <circle cx="12" cy="12" r="12" fill="url(#grooves)" />
    <g fill="none" stroke="#fff" strokeWidth=".07">
      {[7.4, 8, 8.6, 9.2, 9.8, 10.4, 11].map((radius) => (
        <circle key={radius} cx="12" cy="12" r={radius} strokeOpacity=".16" />
      ))}
    </g>
    <g fill="#fff" fillOpacity=".09">
      <path d="M12 12 5.6 1.9A12 12 0 0 1 10.6.1z" />
      <path d="m12 12 6.4 10.1a12 12 0 0 1-5 1.8z" />
    </g>
  </>
);

/** The arm hangs from its joint at the upper left and ends in the head with the needle. */
const tonearm = (
  <>
    <path
      d="M5.4 2.6c.2 6 .8 9.4 4.6 13.4"
      fill="none"
      stroke="#F4F4F6"
      strokeWidth="1"
      strokeLinecap="round"
    />
    <circle cx="5.4" cy="2.4" r="2.2" fill="#fff" />
    <circle cx="5.4" cy="2.4" r="1" fill="#C9C9D0" />
    <path
      d="m9.4 14.8 1.5-1.2 3.2 3.7a1 1 0 0 1-1.5 1.3z"
      fill="#fff"
      stroke="#D8D8DE"
      strokeWidth=".2"
    />
  </>
);

/**
 * Keys are compared letter for letter, so spellings such as "ic_almub" and "ic_VU" are part of the
 * contract, and renaming one makes its lookup yield undefined. With component "g" an icon gives
 * only its shapes in a group, which take the scale of the svg around them; the default would nest
 * a second svg there. The icons get no colour here, while cover, record and arm carry fixed ones.
 * Two paths may share one element, as both coverless entries do, since React elements are never
 * changed after they are made.
 */
export const musicDrawings: Record<string, ReactNode> = {
  'assets/images/genre_music.png': coverless,
  'assets/images/orx/music_default.png': coverless,
  'assets/images/orx/music_back.png': record,
  'assets/images/orx/music_point.png': tonearm,
  'assets/images/ic_folder_add.png': <AddFolderIcon component="g" />,
  'assets/images/ic_singer.png': <SingerIcon component="g" />,
  'assets/images/ic_like_line.png': <HeartLineIcon component="g" />,
  'assets/images/orx/ic_edit.png': <EditIcon component="g" />,
  'assets/images/orx/ic_repeat.png': <RepeatIcon component="g" />,
  'assets/images/orx/ic_shuffle_play.png': <ShuffleIcon component="g" />,
  'assets/images/orx/ic_repeat_one.png': <RepeatOneIcon component="g" />,
  'assets/images/orx/ic_previous.png': <PreviousIcon component="g" />,
  'assets/images/orx/ic_next.png': <NextIcon component="g" />,
  'assets/images/orx/ic_like.png': <HeartIcon component="g" />,
  'assets/images/orx/ic_almub.png': <AlbumIcon component="g" />,
  'assets/images/orx/ic_singer.png': <SingerIcon component="g" />,
  'assets/images/orx/ic_voice.png': <SpectrumIcon component="g" />,
  'assets/images/orx/ic_VU.png': <MeterIcon component="g" />,
  'assets/images/orx/ic_info.png': <InfoIcon component="g" />,
  'assets/images/orx/ic_list.png': <QueueIcon component="g" />,
  'assets/images/orx/ic_list_add.png': <AddToListIcon component="g" />,
  'assets/images/orx/ic_list_delete.png': <RemoveIcon component="g" />,
};
