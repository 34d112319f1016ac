/*
 * Draws one card for an album or an artist, with cover, name and number of songs, and opens the
 * detail page on a tap. The group's own tracks travel along in the route.
 */
import { appRouter } from '../../app/navigator';
import { MusicAlbumDetailRoute, MusicArtistDetailRoute } from '../../routes/music-routes';
import { Card } from '../../ui/cards/card';
import { MusicAlbumGroup, MusicArtistGroup } from '../songs/song-groups';

interface GroupCardProps<Group> {
  group: Group;
  shape: 'square' | 'cover';
}

export const AlbumCard = ({ group, shape }: GroupCardProps<MusicAlbumGroup>) => {
  const { album, artist, tracks } = group;
  return (
    <Card
      shape={shape}
      picture={{ url: MusicAlbumGroup.coverSource(group) }}
      title={album || '未知专辑'}
      subtitle={`${tracks.length}首`}
      onTap={() =>
        void appRouter.push(MusicAlbumDetailRoute({ album, artist: artist || null, tracks }))
      }
    />
  );
};

/**
 * The fallback name is for the eye only: the route gets the artist as the group has it, even if
 * empty, while an album's empty artist is passed as null.
 */
export const ArtistCard = ({ group, shape }: GroupCardProps<MusicArtistGroup>) => {
  const { artist, tracks } = group;
  return (
    <Card
      shape={shape}
      picture={{ url: MusicArtistGroup.coverSource(group) }}
      title={artist || '未知艺术家'}
      subtitle={`${tracks.length}首`}
      onTap={() => void appRouter.push(MusicArtistDetailRoute({ artist, tracks }))}
    />
  );
};
