#!/bin/sh
# Chromium with a debugging port, through which a journey drives the application's windows.
[ -n "$JOURNEY_SCREEN" ] && export DISPLAY="$JOURNEY_SCREEN"
exec "$JOURNEY_CHROMIUM" --remote-debugging-port=0 $JOURNEY_SWITCHES $JOURNEY_CALM "$@"
