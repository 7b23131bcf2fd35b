#!/bin/sh
# Chromium with a debugging port, through which a journey drives the application's windows.
exec "$JOURNEY_CHROMIUM" --remote-debugging-port=0 $JOURNEY_SWITCHES "$@"
