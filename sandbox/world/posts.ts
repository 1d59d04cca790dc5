/*
 * Holds the posts with their likes, comments and payments in memory. The constructor builds them
 * from seeds through `add` and `comment`, which also take new entries. Posts and comments draw
 * their ids from one counter, so the ids of posts have gaps.
 */
import type { MediaLibrary, Picture, Video } from './media_library.ts';
import type { People, Person } from './people.ts';
import { seededRandom } from './random.ts';
import { seededComments, seededPosts } from './seeds/posts.ts';

interface Comment {
  readonly id: number;
  readonly author: Person;
  readonly text: string;
  readonly at: Date;
}

export interface Post {
  readonly id: number;
  readonly author: Person;
  text: string;
  readonly pictures: readonly Picture[];
  readonly video: Video | null;
  readonly at: Date;
  /** In coins. 0 is free. Otherwise only the author and `paidBy` see the whole post. */
  readonly price: number;
  readonly paidBy: Set<Person>;
  readonly likedBy: Set<Person>;
  /** The oldest first. */
  readonly comments: Comment[];
}

type NewPost = Pick<Post, 'author' | 'text'> & Partial<Pick<Post, 'pictures' | 'video' | 'price' | 'at'>>;

const HOUR = 3_600_000;

export class Posts {
  /** The latest first. */
  readonly all: Post[] = [];
  private lastId = 5000;

  constructor({ all: people }: People, media: MediaLibrary, now = new Date()) {
    const random = seededRandom(11);
    const oneOf = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)]!;
    // `add` puts each post in front, so the seeds go in backwards and the first seed ends up first
    // in `all`. `entries()` comes before `reverse()` so that `at` stays the seed's own position.
    for (const [at, { author, text, photos = [], video, price }] of [...seededPosts.entries()].reverse()) {
      const post = this.add({
        author: people[author]!,
        text,
        price,
        pictures: photos.map((name) => media.photo(name)),
        video: video ? media.video(video) : null,
        at: new Date(now.getTime() - (at * 5 + 0.4) * HOUR),
      });
      // Up to 39 draws, but a person drawn twice counts once, since `likedBy` is a set.
      for (let likes = Math.floor(random() * 40); likes > 0; likes--) post.likedBy.add(oneOf(people));
      // `left` counts down so that the times rise: 6 gives 6 minutes 40 seconds after the post, 1
      // gives 15 minutes. The newest seeded post is 24 minutes old, so no comment lies in the
      // future.
      for (let left = Math.floor(random() * 7); left > 0; left--) {
        this.comment(
          post,
          oneOf(people),
          oneOf(seededComments),
          new Date(post.at.getTime() + HOUR / (left + 3)),
        );
      }
    }
  }

  find(id: number): Post | undefined {
    return this.all.find((post) => post.id === id);
  }

  by(author: Person): Post[] {
    return this.all.filter((post) => post.author === author);
  }

  /**
   * The defaults also replace an explicit undefined, so a seed without a price becomes a free
   * post.
   */
  add({ author, text, pictures = [], video = null, price = 0, at = new Date() }: NewPost): Post {
    const id = ++this.lastId;
    const sets = { paidBy: new Set<Person>(), likedBy: new Set<Person>(), comments: [] };
    const post: Post = { id, author, text, pictures, video, price, at, ...sets };
    this.all.unshift(post);
    return post;
  }

  /** Whether the person can see the whole post. */
  openTo({ author, price, paidBy }: Post, person: Person): boolean {
    return price === 0 || author === person || paidBy.has(person);
  }

  /** Pays for a post with coins or tickets. Returns false, and changes nothing, if there are too few. */
  pay(post: Post, person: Person, by: 'coins' | 'tickets', cost: number): boolean {
    // Free, own and already paid posts succeed here at no cost, so paying again takes nothing
    // more.
    if (this.openTo(post, person)) return true;
    if (person[by] < cost) return false;
    person[by] -= cost;
    post.paidBy.add(person);
    return true;
  }

  comment(post: Post, author: Person, text: string, at = new Date()): Comment {
    const comment = { id: ++this.lastId, author, text, at };
    post.comments.push(comment);
    return comment;
  }

  remove(post: Post): void {
    this.all.splice(this.all.indexOf(post), 1);
  }
}
