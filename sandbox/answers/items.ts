/*
 * Presents the world's posts as items that can be browsed, opened and unlocked with coins or
 * tickets. Places serve as the categories, and a post belongs to one when it shows a file of that
 * place. The lists share itemJson, while opening an item adds either the video address or the
 * offer to unlock it. Prices pass through the switches both when shown and when charged, so the
 * two agree.
 */
import { itemRequests as wire } from '#account/wire.ts';
import { itemWire } from '#data/posts/wire.ts';
import { type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Person } from '../world/people.ts';
import type { Post } from '../world/posts.ts';
import { type Place, places } from '../world/seeds/places.ts';
import type { World } from '../world/world.ts';
import { profileJson } from './profile_json.ts';

/** The number of tickets that open a paid item. */
const TICKET_COST = 2;

/**
 * Takes the world and viewer first, so that the result can be passed to pageJson as the function
 * for one post. The image falls back from the first picture to the video cover and then to the
 * author's cover.
 */
export const itemJson = (world: World, viewer: Person) => (post: Post) => ({
  ...profileJson(world, post.author, viewer),
  [itemWire.id]: String(post.id),
  [itemWire.imageUrl]: post.pictures[0]?.url ?? post.video?.cover.url ?? post.author.coverUrl,
  [itemWire.caption]: post.text,
  [itemWire.count]: post.likedBy.size,
  [itemWire.kind]: post.video ? 7 : 0,
});

/** Serves the posts as items, with their places as categories. */
export const itemAnswers: AnswersOf = ({ world, switches }) => {
  const { people, posts, media } = world;
  const priceOf = ({ price }: Post) => switches.presentPrice(price);
  const postsFrom = ({ photos, videos }: Place) => {
    // Places name their files while posts hold the files themselves, so both are compared by
    // address.
    const shown = new Set([
      ...photos.map((name) => media.photo(name).url),
      ...videos.map((name) => media.video(name).url),
    ]);
    return posts.all.filter(({ pictures, video }) =>
      [...pictures, video].some((file) => file && shown.has(file.url)),
    );
  };

  const postOf = (id: string) => {
    const post = posts.find(Number(id));
    if (!post) throw refuse(404, '作品已经不在了');
    return post;
  };

  return {
    [wire.categoriesPath]: ({ params }) =>
      pageJson(params, places, (place) => ({
        [itemWire.id]: 1 + places.indexOf(place),
        [itemWire.name]: place.name,
        [itemWire.itemCount]: postsFrom(place).length,
        [itemWire.imageUrl]: media.photo(place.photos[0]).url,
        [itemWire.pressedImageUrl]: media.photo(place.photos[1]).url,
      })),

    [wire.openPath]({ params, person }) {
      const post = postOf(params.text(wire.itemId));
      // Exactly one side is filled: an open post has no offer, and a closed one gets no video
      // address.
      const open = posts.openTo(post, person);
      return {
        ...itemJson(world, person)(post),
        [itemWire.videoUrl]: open ? post.video?.url : null,
        [itemWire.offer]: open
          ? null
          : {
              [itemWire.price]: priceOf(post),
              [itemWire.takesTickets]: true,
              [itemWire.ticketCost]: switches.presentPrice(TICKET_COST),
              [itemWire.ownTickets]: person.tickets,
            },
      };
    },

    [wire.unlockPath]({ params, person }) {
      const post = postOf(params.text(wire.itemId));
      // Too few coins refuse the call, whereas the ticket request below reports a failed payment
      // as a false value in a normal answer.
      if (!posts.pay(post, person, 'coins', priceOf(post))) throw refuse(16002, '余额不足');
    },

    [wire.unlockWithTicketsPath]({ params, person }) {
      const post = postOf(params.text(wire.itemId));
      return { [itemWire.unlocked]: posts.pay(post, person, 'tickets', switches.presentPrice(TICKET_COST)) };
    },

    [wire.allPath]: ({ params, person }) => pageJson(params, posts.all, itemJson(world, person)),

    [wire.featuredPath]({ params, person }) {
      // Sorts a copy, since sort works in place and would reorder the world's own posts for the
      // other requests.
      const liked = [...posts.all].sort((a, b) => b.likedBy.size - a.likedBy.size).slice(0, 12);
      return pageJson(params, liked, itemJson(world, person));
    },

    [wire.categoryPath]({ params, person }) {
      // Id 1 gives the first place. Id 0 or one past the end finds no place and yields an empty
      // page.
      const place = places[params.int(wire.categoryId) - 1];
      return pageJson(params, place ? postsFrom(place) : [], itemJson(world, person));
    },

    [wire.userPath]({ params, person }) {
      const author = people.find(params.text(wire.userId));
      return pageJson(params, author ? posts.by(author) : [], itemJson(world, person));
    },
  };
};
