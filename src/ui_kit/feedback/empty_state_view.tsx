import { useLayoutEffect } from 'preact/hooks';
import { PrimaryButton } from '../controls/buttons.tsx';
import { Center, Gap } from '../frame/layout.tsx';
import { colors } from '../frame/theme.ts';
import { LanternArt } from '../pictures/illustration.tsx';
import { Text } from '../text/text.tsx';
import { texts } from '../texts.ts';
import { useBusy } from './use_busy.ts';

interface EmptyStateViewProps {
  message: string;
  /** By default the button says "try again", and the action also runs when the network comes back. */
  buttonLabel?: string | undefined;
  /** Handles its own failures. The button is disabled until it ends. */
  action?: () => Promise<unknown>;
}

/** Stands in for a list or page that is empty or failed to load. */
export function EmptyStateView({ message, buttonLabel, action }: EmptyStateViewProps) {
  const [busy, run] = useBusy();
  useLayoutEffect(() => {
    if (!action || buttonLabel !== undefined || busy) return;
    const reload = () => void run(action);
    addEventListener('online', reload);
    return () => removeEventListener('online', reload);
  });
  return (
    <Center padding={[24, 0]}>
      <LanternArt />
      <Gap size={10} />
      <Text
        size="large"
        weight={500}
        color="var(--nameText)"
        lineHeight={1.2}
        align="center"
        style={{ padding: '0 24px' }}
      >
        {message}
      </Text>
      {action && (
        <>
          <Gap size={30} />
          <PrimaryButton
            label={buttonLabel ?? texts.reload}
            busy={busy}
            onPress={() => run(action)}
            labelStyle={{ size: 'large', color: colors.nameText, spacing: 0.2 }}
          />
        </>
      )}
    </Center>
  );
}
