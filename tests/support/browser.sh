#!/bin/sh
# Takes the place of the user's browser: notes the addresses, which a journey then opens in its own.
echo "$1" >> "$JOURNEY_ADDRESSES"
