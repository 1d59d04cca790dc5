/*
 * Opens a dialog that fetches the rules of a contest and shows them in sections. The hook only
 * prepares the opening: the fetch starts when the dialog mounts, so a page that never opens the
 * rules asks for nothing.
 */
import { useEffect, useState } from 'preact/hooks';
import type { RulesSection } from '#data/rooms/room_contest.ts';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import './contest_rules_panel.css';
import { RoomSessionController } from './room_session_controller.ts';

/** Returns a function that opens the rules of the running contest, or the rules with the given id. */
export function useRules(title: string, id?: number): () => void {
  const layers = useLayers();
  return () => void layers.dialog(() => <ContestRulesPanel {...{ title, id }} />, { label: title });
}

function ContestRulesPanel({ title, id }: { title: string; id: number | undefined }) {
  const session = useHolder(RoomSessionController);
  // One state for three cases: undefined while loading, an array once the rules are there, and an
  // Error if the fetch failed.
  const [rules, show] = useState<readonly RulesSection[] | Error>();
  // The same setter takes the result and the failure; the markup tells them apart by type. `void`
  // keeps the promise from being returned, since an effect may return nothing but a cleanup
  // function.
  useEffect(() => void session.fetchRoomListCached(id).then(show, show), [session, id]);
  // Titles and lines serve as keys, so titles must differ within the rules, and lines within their
  // section.
  return (
    <div class="contest-rules">
      <h2>{title}</h2>
      <div class="content">
        {rules === undefined && <Spinner />}
        {rules instanceof Error && <p class="failure">{failureText(rules)}</p>}
        {Array.isArray(rules) &&
          rules.map(({ title, lines }: RulesSection) => (
            <section key={title}>
              <h3>{title}</h3>
              {lines.map((line) => (
                <p key={line}>{line}</p>
              ))}
            </section>
          ))}
      </div>
    </div>
  );
}
