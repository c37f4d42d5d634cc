"""Reads the tables of content/dictionary."""
import csv
import pathlib

FOLDER = pathlib.Path(__file__).resolve().parents[2] / "content/dictionary"
MISSIONS = {  # table: edition and table of events
    "missions": (1, "events"), "missions_ger": (2, "events_ger"), "missions_usa": (3, "events_usa"),
    "pack_missions": (1, "pack_events")}


def rows(name):
    with open(FOLDER / (name + ".tsv"), newline="") as file:
        return list(csv.DictReader(file, delimiter="\t", quoting=csv.QUOTE_NONE))
